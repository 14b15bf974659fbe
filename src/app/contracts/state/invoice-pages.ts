import { computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, Subject, switchMap, tap } from 'rxjs';

import type { Invoice } from '../../backend/contracts/cost-control';
import { CostControlService } from '../../backend/contracts/cost-control.service';
import { AccountScope } from '../../core/account/account-scope';
import { LoadState, loadStates } from '../../core/load/load-state';

const MAX_RESULTS = 12;

/**
 * The customer's invoices, page by page: a new list drops the page that is under way, and another
 * customer the whole list. Created where `inject` works, gone with its view.
 */
export class InvoicePages {
  private readonly costs = inject(CostControlService);
  private readonly scope = inject(AccountScope);

  private readonly offset$ = new Subject<number>();
  private readonly state = signal<LoadState<unknown>['state']>('loading');
  private readonly loaded = signal<readonly Invoice[]>([]);
  private readonly isWhole = signal(false);
  private owner: number | null = null;
  private offset = 0;

  readonly list = this.loaded.asReadonly();
  readonly descending = signal(true);
  readonly processing = computed(() => this.state() === 'loading');
  readonly failed = computed(() => this.state() === 'failed');
  readonly hasMore = computed(() => this.state() === 'answer' && !this.isWhole());

  constructor(fail: (error: unknown) => void) {
    this.offset$
      .pipe(
        tap((offset) => (this.offset = offset)),
        switchMap((offset) =>
          loadStates(
            this.costs.getInvoices(MAX_RESULTS, offset, this.descending()).pipe(this.scope.own()),
          ),
        ),
        takeUntilDestroyed(),
      )
      .subscribe((load) => {
        if (load.state === 'answer') this.take(load.value ?? []);
        this.state.set(load.state);
        if (load.state === 'failed') fail(load.error);
      });
    this.scope.userId$
      .pipe(
        filter((userId) => userId !== null && (userId !== this.owner || this.failed())),
        takeUntilDestroyed(),
      )
      .subscribe((userId) => {
        this.owner = userId;
        this.refresh();
      });
  }

  refresh(): void {
    this.loaded.set([]);
    this.offset$.next(0);
  }

  toggleDescending(): void {
    this.descending.update((descending) => !descending);
    this.refresh();
  }

  loadMore(): void {
    if (this.hasMore()) this.offset$.next(this.offset + MAX_RESULTS);
  }

  /** The page that could not be had. */
  retry(): void {
    this.offset$.next(this.offset);
  }

  private take(page: readonly Invoice[]): void {
    this.loaded.update((list) => [...list, ...page]);
    this.isWhole.set(page.length < MAX_RESULTS);
  }
}
