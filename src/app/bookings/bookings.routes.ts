import { Routes } from '@angular/router';

const loadComponent = () => import('./bookings/bookings').then((m) => m.BookingsComponent);

export const bookings: Routes = [
  { path: '', loadComponent },
  { path: ':id', loadComponent },
  { path: '**', redirectTo: '' },
];
