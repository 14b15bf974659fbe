import { inject, Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { filter, map, merge } from 'rxjs';

import { AppSession } from '../../backend/session/app-session';
import { AuthService } from '../../backend/session/auth.service';

/**
 * Whose account a page shows. He stays while his expired session waits for its new login, and goes at
 * once when he signs out.
 */
export function ownSession(): Signal<AppSession | undefined> {
  const auth = inject(AuthService);
  return toSignal(
    merge(
      auth.getCurrentAppSession$().pipe(filter((session) => session !== null)),
      auth.getSignedOutEmitter$().pipe(map(() => undefined)),
    ),
  );
}
