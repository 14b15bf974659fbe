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
      const former = owner;
      owner = account.userId();
      if (former !== null && former !== owner) leave();
    });
}
