import { Routes } from '@angular/router';

import { CarKeyBoxServiceToken } from '../core/device/car-key-box';
import { CarKeyBoxService } from '../sharing/key-box/car-key-box.service';

export const tandro: Routes = [
  {
    path: '',
    providers: CORDOVA ? [{ provide: CarKeyBoxServiceToken, useExisting: CarKeyBoxService }] : [],
    children: [
      {
        path: '',
        pathMatch: 'full',
        loadComponent: () => import('./tandro/tandro').then((m) => m.TandroComponent),
      },
      { path: '**', redirectTo: '' },
    ],
  },
];
