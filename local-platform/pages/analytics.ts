import { Reply, type Route } from '../server/http.ts';

/**
 * Plays the tracker's script, which an installation with analytics brings along: takes the app's
 * commands from the list on the page and sends each of them as it is.
 */
function tracker(): void {
  const page = window as unknown as { _paq: unknown[] };
  let address = '';
  const send = ([operation, ...values]: [string, ...unknown[]]) => {
    if (operation === 'setTrackerUrl') address = String(values[0]);
    const body = JSON.stringify({ operation, values });
    void fetch(address, { method: 'POST', headers: { 'content-type': 'application/json' }, body });
  };
  (page._paq as [string][]).forEach(send);
  page._paq = { push: send } as unknown as unknown[];
}

/** What was sent stands among the platform's requests. */
export const analyticsRoutes: readonly Route[] = [
  [
    'GET',
    '/assets/matomo/matomo.js',
    () =>
      new Reply(`(${String(tracker)})();`, { 'content-type': 'text/javascript; charset=utf-8' }),
  ],
  ['POST', '/matomo/events', () => undefined],
];
