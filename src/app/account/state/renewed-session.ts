import { defer, EMPTY, merge, Observable, of, take, timeout } from 'rxjs';

import type { AuthService } from '../../backend/session/auth.service';

const PATIENCE = 10_000;

/**
 * Takes over what has changed in the customer's session, as after a new payment method. Goes on
 * without an answer in the end: what was done is done.
 */
export function renewedSession$(auth: AuthService): Observable<unknown> {
  const ask$ = defer(() => {
    auth.revalidate();
    return EMPTY;
  });
  return merge(auth.getRevalidateEmitter$(), ask$).pipe(
    take(1),
    timeout({ first: PATIENCE, with: () => of(null) }),
  );
}
