import type { Map } from 'maplibre-gl';
import { Subject } from 'rxjs';

import { retryFailures } from './retry-failures';

it('retries less and less often, not in the background, and at once when online', () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  const listeners: Record<string, (event: object) => void> = {};
  const online$ = new Subject<void>();
  const start = Date.now();
  const retries: number[] = [];
  let isDown = true;
  const finish = () => (isDown ? fail() : listeners['idle']({}));
  const fail = () => ['town', 'numbers'].forEach((sourceId) => listeners['error']({ sourceId }));
  const map = {
    on: (type: string, listener: () => void) => (listeners[type] = listener),
    getSource: () => undefined,
    _update: () => {
      retries.push((Date.now() - start) / 1_000);
      setTimeout(finish);
    },
  };
  retryFailures(map as unknown as Map, online$);

  fail();
  vi.advanceTimersByTime(200_000);
  expect(retries.map(Math.round)).toEqual([10, 30, 70, 130, 190]);
  online$.next();
  vi.advanceTimersByTime(15_000);
  expect(retries.slice(5).map(Math.round)).toEqual([200, 210]);

  isDown = false;
  vi.advanceTimersByTime(300_000);
  expect(retries.slice(7).map(Math.round)).toEqual([230]);
  fail();
  vi.advanceTimersByTime(10_000);
  expect(retries).toHaveLength(9);

  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  fail();
  vi.advanceTimersByTime(300_000);
  expect(retries).toHaveLength(9);
  online$.next();
  expect(retries).toHaveLength(10);
});
