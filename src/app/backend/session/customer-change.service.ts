import { inject, Injectable } from '@angular/core';
import { filter, map, merge, Observable, share } from 'rxjs';

import { AccountScope } from '../../core/account/account-scope';
import { AuthService } from './auth.service';

/**
 * Tells when somebody else, or nobody, has taken a customer's place. A session that has ended is no
 * change until its login was left, nor is a visitor who signs in: both go on with what they were doing.
 */
@Injectable({ providedIn: 'root' })
export class CustomerChange {
  private readonly scope = inject(AccountScope);
  private customer = this.scope.userId();

  readonly changed$: Observable<unknown> = merge(
    inject(AuthService)
      .getLogoutEmitter$()
      .pipe(map(() => null)),
    this.scope.userId$.pipe(filter((userId) => userId !== null)),
  ).pipe(
    filter((userId) => {
      const former = this.customer;
      this.customer = userId;
      return former !== null && former !== userId;
    }),
    share(),
  );

  constructor() {
    // From now on, whoever listens when.
    this.changed$.subscribe();
  }
}
