import { Observable } from 'rxjs';

import { ShellCall } from './shell';

/** Converts a shell call into an Observable that emits its result. */
export function fromShellCall<T>(call: ShellCall<T>): Observable<T> {
  return new Observable((subscriber) => {
    call(
      (value) => {
        subscriber.next(value);
        subscriber.complete();
      },
      (error) => subscriber.error(error),
    );
  });
}

/** Converts a shell listener into an Observable that emits every reported value. */
export function fromShellListener<T>(listen: ShellCall<T>): Observable<T> {
  return new Observable((subscriber) => {
    listen(
      (value) => subscriber.next(value),
      (error) => subscriber.error(error),
    );
  });
}
