import { Reply, type Route } from '../server/http.ts';
import { companyPage, escapeHtml } from './page.ts';

const COLOUR = '#14161b';

const CAR = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 140">
<path fill="#c9ced8" d="M24 100c-8 0-12-6-10-14l6-20c2-6 6-9 12-10l48-7 36-27c6-4 12-6 19-6h66c8 0 14 3 19 8l28 27 42 8c9 2 14 8 15 17l1 14c0 6-4 10-10 10z"/>
<path fill="#565b66" d="m100 49 26-19c4-3 8-4 13-4h18v25h-57zm67-23h34c6 0 10 2 14 6l18 19h-66z"/>
<g fill="#14161b"><circle cx="82" cy="100" r="23"/><circle cx="246" cy="100" r="23"/></g>
<g fill="#eef0f3"><circle cx="82" cy="100" r="11"/><circle cx="246" cy="100" r="11"/></g></svg>`;

export const providerRoutes: readonly Route[] = [
  [
    'GET',
    '/pages/terms/:provider',
    ({ params }) =>
      companyPage(
        escapeHtml(params['provider']),
        COLOUR,
        '<h1>Nutzungsbedingungen</h1><p>Du zahlst von der Freischaltung bis zum Ende der Fahrt. Stelle das Fahrzeug so ab, dass es niemanden behindert.</p>',
      ),
  ],
  [
    'GET',
    '/pages/fuel-card',
    () =>
      companyPage(
        'MILES',
        COLOUR,
        '<h1>Tanken</h1><p>Die Tankkarte steckt im Handschuhfach. An der Kasse gibst Du ihre PIN ein.</p>',
      ),
  ],
  [
    'GET',
    '/pages/brenko/partner/dalvo',
    ({ query }) => {
      const [car, begin, end] = ['vehicle', 'begin', 'end'].map((key) =>
        escapeHtml(query.get(key) ?? ''),
      );
      return companyPage('Brenko', COLOUR, `<h1>${car} buchen</h1><p>Von ${begin} bis ${end}</p>`);
    },
  ],
  ['GET', '/pages/vehicles/car.svg', () => new Reply(CAR, { 'content-type': 'image/svg+xml' })],
];
