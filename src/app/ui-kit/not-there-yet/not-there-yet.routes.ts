import { Routes } from '@angular/router';

/** For pages that are still to be built: each address below says so, under the route's own title. */
export const notThereYet: Routes = [{ path: '**', loadComponent: () => import('./not-there-yet') }];
