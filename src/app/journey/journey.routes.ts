import { Routes } from '@angular/router';

import { JourneyResultsComponent } from './results/results';
import { JourneySearchComponent } from './search/search';

export const journey: Routes = [
  { path: '', pathMatch: 'full', component: JourneySearchComponent },
  { path: 'results', component: JourneyResultsComponent },
  {
    path: 'results/checkout',
    loadComponent: () => import('./cart/shopping-cart').then((m) => m.ShoppingCartComponent),
  },
  { path: '**', redirectTo: '' },
];
