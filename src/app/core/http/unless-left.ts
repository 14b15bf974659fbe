import { catchError, Observable, throwError } from 'rxjs';

import { LoginLeft } from './http';

/** For a failure that is no hindrance. Who has left the login knows that nothing was done: there it ends. */
export function unlessLeft<T, Other = T>(other: () => Observable<Other>) {
  return catchError<T, Observable<Other>>((error: unknown) =>
    error instanceof LoginLeft ? throwError(() => error) : other(),
  );
}
