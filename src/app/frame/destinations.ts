import mapIcon from '@material-symbols/svg-400/outlined/map.svg';
import accountIcon from '@material-symbols/svg-400/outlined/manage_accounts.svg';
import bookingsIcon from '@material-symbols/svg-400/outlined/commute.svg';
import journeyIcon from '@material-symbols/svg-400/outlined/directions.svg';
import ticketsIcon from '@material-symbols/svg-400/outlined/confirmation_number.svg';

import { AppSession } from '../backend/session/app-session';
import { AppConfig } from '../core/config/app-config';

export interface Destination {
  readonly textKey: string;
  readonly text: string;
  readonly route: string;
  readonly icon?: string;
  readonly shown: (session: AppSession | null) => boolean;
}

const always = () => true;
const signedIn = (session: AppSession | null) => !!session;
const role = (name: string) => (session: AppSession | null) => !!session?.roles?.includes(name);
const standardUser = role('STANDARD_USER');

/** The tabs at the bottom of a phone's screen. */
export const TABS: readonly Destination[] = [
  {
    textKey: 'NAV_BOTTOM_SHEET_BOOKINGS',
    text: 'Buchungen',
    route: '/bookings',
    icon: bookingsIcon,
    shown: (session) => AppConfig.SHOW_BOOKING_ON_NAV && signedIn(session),
  },
  {
    textKey: 'NAV_BOTTOM_SHEET_TICKETS',
    text: 'Tickets',
    route: '/ticketshop',
    icon: ticketsIcon,
    shown: () => AppConfig.HAS_TICKET_NAVIGATION,
  },
  { textKey: 'NAV_BOTTOM_SHEET_MAP', text: 'Karte', route: '/home', icon: mapIcon, shown: always },
  {
    textKey: 'NAV_BOTTOM_SHEET_CONNECTION',
    text: 'Verbindung',
    route: '/journey',
    icon: journeyIcon,
    shown: always,
  },
  {
    textKey: 'NAV_BOTTOM_SHEET_ACCOUNT',
    text: 'Account',
    route: '/account',
    icon: accountIcon,
    shown: signedIn,
  },
  {
    textKey: 'NAV_BOTTOM_SHEET_ACCOUNT',
    text: 'Account',
    route: '/public-account',
    icon: accountIcon,
    shown: (session) => !session,
  },
];

const entry = (
  textKey: string,
  text: string,
  route: string,
  shown: Destination['shown'] = always,
): Destination => ({ textKey, text, route, shown });

const costs = (session: AppSession | null) =>
  AppConfig.SHOW_COST_CONTROL_AND_TARIFF_SCREEN && standardUser(session);

/** The side menu of wide screens, in groups parted by a line. */
export const MENU: readonly (readonly Destination[])[] = [
  [
    entry(
      'MAIN_NAV_LOGIN',
      'Anmelden & Registrieren',
      '/login',
      (session) => !session && AppConfig.HAS_ACCOUNT_SYSTEM,
    ),
    entry('MAIN_NAV_HOME', 'Auskunft & Buchung', '/home'),
    entry(
      'MAIN_NAV_TICKET_SHOP',
      'Ticketshop',
      '/ticketshop',
      () => AppConfig.SHOW_TICKETSHOP_SCREEN,
    ),
    entry('MAIN_NAV_JOURNEY_SEARCH', 'Verbindungssuche', '/journey'),
  ],
  [
    entry(
      'MAIN_NAV_TICKETS',
      'Meine Tickets',
      '/tickets',
      (session) => AppConfig.SHOW_TICKET_SCREEN && standardUser(session),
    ),
    entry(
      'MAIN_NAV_BOOKINGS',
      'Meine Buchungen',
      '/bookings',
      (session) => AppConfig.SHOW_BOOKING_ON_NAV && standardUser(session),
    ),
    entry('MAIN_NAV_TANDRO', 'Mein Tandro', '/tandro', role('TANDRO_USER')),
    entry('MAIN_NAV_COST_CONTROL', 'Kostenkontrolle', '/costcontrol', costs),
    entry('MAIN_NAV_TARIFFS', 'Tarife', '/tarif', costs),
    entry('MAIN_NAV_FAVORITES', 'Favoriten', '/favorites'),
    entry(
      'MAIN_NAV_COUPONS',
      'Meine Coupons',
      '/coupons',
      (session) =>
        AppConfig.SHOW_COUPONS_SCREEN &&
        standardUser(session) &&
        session?.customerType === 'PRIVATE',
    ),
    entry('MAIN_NAV_ACCOUNT', 'Mein Account', '/account', standardUser),
  ],
  [
    entry('MAIN_NAV_FAQS', 'Hilfe', '/faqs'),
    entry('MAIN_NAV_ABOUT', 'Über', '/about'),
    entry('MAIN_NAV_CONTACT', 'Kontakt', '/feedback'),
  ],
];
