import { inject } from '@angular/core';
import { defer, Observable, of, shareReplay, switchMap, tap } from 'rxjs';

import { AccountScope } from '../account/account-scope';

interface CachedResponse<T> {
  readonly createdAt: number;
  readonly response$: Observable<T>;
}

/**
 * Caches responses for `maxAge` milliseconds, and shares requests that are still running. Failures aren't
 * cached. When the account changes, the cache is cleared and a customer's running request is sent again,
 * because the response may depend on the customer.
 *
 * For app-wide services only. Requires an injection context. The key must include everything that the
 * response depends on.
 */
export class ResponseCache<T> {
  private readonly account = inject(AccountScope);
  /** Oldest first. */
  private readonly entries = this.account.cache<Map<string, CachedResponse<T>>>();

  constructor(private readonly maxAge: number) {
    // The platform responds to an expired session as if to a visitor.
    this.account.awaitsLogin$.subscribe(() => this.clear());
  }

  get(key: string, request$: Observable<T>): Observable<T> {
    return defer(() => {
      const entries = this.entries.value() ?? new Map<string, CachedResponse<T>>();
      this.entries.set(entries);
      removeExpired(entries, this.maxAge);
      return (entries.get(key) ?? this.send(entries, key, request$)).response$;
    });
  }

  delete(key: string): void {
    this.entries.value()?.delete(key);
  }

  clear(): void {
    this.entries.value()?.clear();
  }

  private send(
    entries: Map<string, CachedResponse<T>>,
    key: string,
    request$: Observable<T>,
  ): CachedResponse<T> {
    const removeEntry = () => {
      if (entries.get(key) === entry) entries.delete(key);
    };
    const signedInId = this.account.signedInId();
    const isForCurrentUser = () => signedInId === null || signedInId === this.account.signedInId();
    const response$ = request$.pipe(
      switchMap((response) => (isForCurrentUser() ? of(response) : request$)),
      tap({ error: removeEntry }),
      shareReplay(1),
    );
    const entry = { createdAt: Date.now(), response$ };
    entries.set(key, entry);
    return entry;
  }
}

function removeExpired(entries: Map<string, CachedResponse<unknown>>, maxAge: number): void {
  for (const [key, { createdAt }] of entries) {
    // `createdAt` is in the future if the device's clock was set back.
    if (Math.abs(Date.now() - createdAt) < maxAge) return;
    entries.delete(key);
  }
}
