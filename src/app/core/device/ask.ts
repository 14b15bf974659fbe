import { Observable } from 'rxjs';

import { Ask } from './shell';

/** One answer or failure of the shell as a stream; nothing arrives after its subscriber has left. */
export function once<T>(ask: Ask<T>): Observable<T> {
  return new Observable((subscriber) => {
    ask(
      (value) => {
        subscriber.next(value);
        subscriber.complete();
      },
      (error) => subscriber.error(error),
    );
  });
}

/** Everything that the shell reports from now on. */
export function stream<T>(listen: Ask<T>): Observable<T> {
  return new Observable((subscriber) => {
    listen(
      (value) => subscriber.next(value),
      (error) => subscriber.error(error),
    );
  });
}
