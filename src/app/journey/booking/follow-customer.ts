import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';

import { AuthService } from '../../backend/session/auth.service';
import { AccountScope } from '../../core/account/account-scope';

/**
 * For a page with prices and tickets that are each customer's own: it is left when he has gone. Whoever
 * signs in there stays, also after an ended session. Call it where `inject` works.
 */
export function leaveWithCustomer(leave: () => void): void {
  const account = inject(AccountScope);
  const auth = inject(AuthService);
  let owner = account.userId();
  merge(auth.getLoginEmitter$(), auth.getLogoutEmitter$(), auth.getAppSessionChangedEmitter$())
    .pipe(takeUntilDestroyed())
    .subscribe(() => {
      const now = account.userId();
      if (now === null) return; // his session has ended, or the app itself leads away from what was his
      if (owner !== null && owner !== now) leave();
      owner = now;
    });
}
