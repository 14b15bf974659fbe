import { inject, Injectable } from '@angular/core';

import { AccountScope } from '../../core/account/account-scope';
import type { Usage } from './usage';

/** Caches the overview for customers who return from the costs of one means of transport. */
@Injectable({ providedIn: 'root' })
export class UsageCache {
  readonly cache = inject(AccountScope).cache<Usage>();
}
