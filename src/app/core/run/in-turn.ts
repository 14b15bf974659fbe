import { MonoTypeOperatorFunction, Observable } from 'rxjs';

/** In milliseconds: the window whose turn it is may be waiting for a login. */
const PATIENCE = 30_000;

/**
 * For an order that first looks whether there is one already: the windows of a browser do so one after
 * the other, else two of them find nothing and both order.
 */
export function inTurn<T>(): MonoTypeOperatorFunction<T> {
  return (order$) =>
    CORDOVA || !navigator.locks
      ? order$
      : new Observable<T>((subscriber) => {
          const ended = new Promise<void>((resolve) => subscriber.add(resolve));
          const begin = () => {
            if (!subscriber.closed) order$.subscribe(subscriber);
            return ended;
          };
          const signal = AbortSignal.timeout(PATIENCE);
          navigator.locks.request('order', { signal }, begin).catch(begin);
        });
}
