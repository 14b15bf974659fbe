import { Route, Routes } from '@angular/router';

import { AuthGuard, CostControlGuard, TicketShopGuard } from './backend/session/guards';

const standardUser = { rolesContain: 'STANDARD_USER' };
const notThereYet = () => import('./ui-kit/not-there-yet/not-there-yet');

/** A page that later work builds: the address, its guards and its title already hold. */
const planned = (path: string, title: string, more: Partial<Route> = {}): Route => ({
  path,
  title,
  ...more,
  children: [{ path: '**', title, loadComponent: notThereYet }],
});

export const AppRoutes: Routes = [
  { path: 'home', title: 'Karte', loadComponent: () => import('./home/home/home') },
  { path: 'login', title: 'Anmelden', loadComponent: () => import('./login/login/login') },
  {
    path: 'public-account',
    title: 'Account',
    loadComponent: () => import('./login/public-account/public-account'),
  },
  planned('complete-registration', 'Registrierung abschließen'),
  planned('forgotpassword', 'Passwort vergessen'),
  planned('registration', 'Registrieren'),
  planned('faqs', 'Hilfe'),
  planned('tracking', 'Mobilitätstracking'),
  planned('debug-panel', 'Debug Panel'),
  planned('favorites', 'Favoriten'),
  planned('journey', 'Verbindung'),
  planned('bookings', 'Meine Buchungen', { canActivate: [AuthGuard], data: standardUser }),
  planned('tandro', 'Mein Tandro', {
    canActivate: [AuthGuard],
    data: { rolesContain: 'TANDRO_USER' },
  }),
  {
    path: 'account',
    title: 'Mein Account',
    canActivate: [AuthGuard],
    data: standardUser,
    loadChildren: () => import('./account/account.routes'),
  },
  planned('costcontrol', 'Kostenkontrolle', {
    canActivate: [AuthGuard, CostControlGuard],
    data: standardUser,
  }),
  planned('feedback', 'Kontakt'),
  planned('about', 'Über'),
  planned('ticketshop', 'Ticketshop', { canActivate: [TicketShopGuard] }),
  planned('tarif', 'Tarife', { canActivate: [AuthGuard, CostControlGuard] }),
  planned('coupons', 'Meine Coupons', { canActivate: [AuthGuard], data: standardUser }),
  planned('tickets', 'Meine Tickets', { canActivate: [AuthGuard], data: standardUser }),
  planned('e-tarif', 'E-Tarif', { canActivate: [AuthGuard], data: standardUser }),
  planned('payment', 'Zahlung'),
  { path: '', pathMatch: 'full', redirectTo: '/home' },
  { path: '**', redirectTo: '/home' },
];
