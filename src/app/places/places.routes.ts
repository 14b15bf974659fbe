import { Routes } from '@angular/router';

import { FavoritesPage } from './favorites/favorites-page';

export const favorites: Routes = [
  { path: '', component: FavoritesPage },
  { path: '**', redirectTo: '' },
];
