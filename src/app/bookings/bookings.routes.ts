import { Routes } from '@angular/router';

import { CarKeyBoxServiceToken } from '../core/device/car-key-box';
import { CarKeyBoxService } from '../sharing/key-box/car-key-box.service';

const loadComponent = () => import('./bookings/bookings').then((m) => m.BookingsComponent);

export const bookings: Routes = [
  {
    path: '',
    providers: CORDOVA ? [{ provide: CarKeyBoxServiceToken, useExisting: CarKeyBoxService }] : [],
    children: [
      { path: '', loadComponent },
      { path: ':id', loadComponent },
      { path: '**', redirectTo: '' },
    ],
  },
];
