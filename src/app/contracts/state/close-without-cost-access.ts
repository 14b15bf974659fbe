import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter, merge } from 'rxjs';

import { canSeeCosts } from '../../backend/session/app-session';
import { AuthService } from '../../backend/session/auth.service';

/** Closes a page about costs if the current customer must not see it, or if everybody has signed out. */
export function closeWithoutCostAccess(): void {
  const auth = inject(AuthService);
  const router = inject(Router);
  const withoutAccess$ = merge(auth.getLoginEmitter$(), auth.getAppSessionChangedEmitter$()).pipe(
    filter((session) => !canSeeCosts(session)),
  );
  merge(withoutAccess$, auth.getLogoutEmitter$())
    .pipe(takeUntilDestroyed())
    .subscribe(() => void router.navigateByUrl('/home'));
}
