import { readFileSync } from 'node:fs';

import { invalid, notFound, type Route } from '../server/http.ts';
import { remembers } from '../state/platform-state.ts';

/** What the operator has set for the app; texts, also for numbers. */
const settingsOf = remembers(() => ({
  MAPBOX_STYLE_URL: '/map/style.json',
  MAP_MIN_ZOOM: '9',
  MAP_MAX_ZOOM: '18',
  COUNTRY_PACKAGE: '1',
  REGISTRATION_MINIMUM_AGE: '16',
  FRONTEND_LOGGING_ALLOW_ANONYMOUS: 'false',
  PAYPAL_REST_CLIENTID: 'morlen-test',
  TARIFFMODULE_CHANGE: 'true',
  OIDC_APP_REALM: 'morlen',
  OIDC_APP_CLIENT_ID: 'pendo',
}));

const LANGUAGES = ['de', 'en', 'nl', 'fr'];

/** The notice of an outage, which stands beside the app while there is one. */
export const maintenanceOf = remembers(() => ({ comment: '' }));

export const configRoutes: readonly Route[] = [
  [
    'GET',
    '/corvane/rest/frontendconfig',
    (call) => ({
      ...settingsOf(call.state),
      OIDC_BASE_URL: call.origin,
      OIDC_APP_REDIRECT_URI: `${call.origin}/`,
    }),
  ],
  [
    'GET',
    '/corvane/rest/frontendconfig/lang/:language',
    ({ params }) => {
      if (!LANGUAGES.includes(params['language'])) throw notFound();
      const file = new URL(`../texts/${params['language']}.json`, import.meta.url);
      return JSON.parse(readFileSync(file, 'utf8')) as unknown;
    },
  ],
  [
    'GET',
    '/maintenance.json',
    ({ state }) => {
      const notice = maintenanceOf(state);
      if (!notice.comment) throw notFound();
      return notice;
    },
  ],
  [
    'POST',
    '/corvane/rest/frontendlogging',
    ({ body }) => {
      const { error, details } = (body ?? {}) as Record<string, unknown>;
      if (error !== 'FRONTEND_LOGGING' || typeof details !== 'string') {
        throw invalid('This is no report: "error" or "details" is missing');
      }
    },
  ],
  ['POST', '/corvane/rest/notification', () => undefined],
  ['DELETE', '/corvane/rest/notification', () => undefined],
  ['GET', '/corvane/rest/utils/message', () => null],
  ['GET', '/corvane/rest/ptinfo/areainfo', () => []],
  [
    'GET',
    '/corvane/rest/utils/version',
    () => ({ version: '5.2.0', buildDate: '2026-12-01T08:00:00', stage: 'LOCAL' }),
  ],
];
