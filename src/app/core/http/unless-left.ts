import { catchError, Observable, throwError } from 'rxjs';

import { LoginLeft } from './http';

/** Goes on with `other` after a failure, unless the customer has left the login: he has given up. */
export function unlessLeft<T, Other = T>(other: () => Observable<Other>) {
  return catchError<T, Observable<Other>>((error: unknown) =>
    error instanceof LoginLeft ? throwError(() => error) : other(),
  );
}
