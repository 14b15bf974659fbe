import { readFileSync } from 'node:fs';

import { Reply, type Route } from '../server/http.ts';

export const shellRoutes: readonly Route[] = [
  [
    'GET',
    '/cordova.js',
    () =>
      new Reply(readFileSync(new URL('./cordova.js', import.meta.url)), {
        'content-type': 'text/javascript; charset=utf-8',
        'cache-control': 'no-cache',
      }),
  ],
];
