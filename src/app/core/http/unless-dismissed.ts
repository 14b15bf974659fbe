import { catchError, Observable, throwError } from 'rxjs';

import { LoginDismissed } from './http';

/** Continues with `fallback` after a failure, unless the customer has given up by dismissing the login. */
export function unlessDismissed<T, Other = T>(fallback: () => Observable<Other>) {
  return catchError<T, Observable<Other>>((error: unknown) =>
    error instanceof LoginDismissed ? throwError(() => error) : fallback(),
  );
}
