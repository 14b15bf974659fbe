import { computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { catchError, defer, EMPTY, finalize, Subject, switchMap, tap } from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import { BookingService, BookingsQuery } from '../../backend/bookings/booking.service';
import { AccountScope } from '../../core/account/account-scope';
import { LoginLeft } from '../../core/http/http';
import { BookingChanges } from './booking-changes';
import { BookingCopyKey, OfflineBookingCache } from './offline-booking-cache';

const MAX_RESULTS = 9;

interface ListOptions {
  readonly mode: BookingsQuery['mode'];
  readonly descending: () => boolean;
  /** Where it is kept for when there is no network. */
  readonly copies: readonly {
    readonly key: BookingCopyKey;
    readonly has: (booking: Booking) => boolean;
  }[];
  /** The button for more has moved on: what it has brought comes next. */
  readonly focus: (booking: Booking) => void;
  /** Told above what is left to be seen. */
  readonly tellFailure: (error: unknown, hasCopy: boolean) => void;
}

/** A list of the customer's bookings, page by page. Created where `inject` works, gone with its view. */
export class BookingPages {
  private readonly account = inject(AccountScope);
  private readonly bookings = inject(BookingService);
  private readonly changes = inject(BookingChanges);
  private readonly copies = inject(OfflineBookingCache);

  /** A reload drops the page that is under way. */
  private readonly page$ = new Subject<number>();
  private readonly loaded = signal<readonly Booking[]>([]);
  private offset = 0;

  readonly list = this.loaded.asReadonly();
  readonly processing = signal(false);
  readonly failed = signal(false);
  readonly hasMore = signal(true);
  readonly isEmpty = computed(() => !this.loaded().length && !this.processing());

  constructor(private readonly options: ListOptions) {
    this.page$
      .pipe(
        switchMap((offset) => this.load$(offset)),
        takeUntilDestroyed(inject(DestroyRef)),
      )
      .subscribe();
  }

  /** From the first page on. What is seen meanwhile is right as long as only time has passed. */
  refresh({ keeps = false } = {}): void {
    if (!keeps) this.loaded.set([]);
    this.offset = 0;
    this.page$.next(0);
  }

  loadMore(): void {
    if (!this.processing()) this.page$.next(this.offset);
  }

  /** After a failure: what was to come, or all anew. */
  retry(): void {
    this.page$.next(this.offset);
  }

  private load$(offset: number) {
    const userId = this.account.userId();
    return defer(() => {
      const askedAt = this.changes.now();
      this.processing.set(true);
      this.failed.set(false);
      const { mode, descending } = this.options;
      return this.bookings
        .getBookings$({ mode, offset, maxResults: MAX_RESULTS, descending: descending() })
        .pipe(
          this.account.own(),
          tap((page) => this.take(page, offset, askedAt, userId)),
        );
    }).pipe(
      catchError((error: unknown) => {
        this.fail(error, offset, userId);
        return EMPTY;
      }),
      finalize(() => this.processing.set(false)),
    );
  }

  private take(
    page: readonly Booking[],
    offset: number,
    askedAt: number,
    userId: number | null,
  ): void {
    const former = offset ? this.loaded() : [];
    const isNew = ({ id, mobilityType }: Booking) =>
      mobilityType !== 'PUBLIC_TRANSPORT' && !former.some((one) => one.id === id);
    const added = this.changes.listed(page, askedAt).filter(isNew);
    this.loaded.set([...former, ...added]);
    if (offset && added.length) this.options.focus(added[0]);
    this.offset = offset + page.length;
    this.hasMore.set(page.length >= MAX_RESULTS);
    if (userId === null) return;
    const all = this.loaded().map((one) => this.changes.latest(one));
    for (const { key, has } of this.options.copies) this.copies.write(key, userId, all.filter(has));
  }

  private fail(error: unknown, offset: number, userId: number | null): void {
    if (error instanceof LoginLeft) return; // the screen goes, or belongs to the other account
    this.failed.set(true);
    const copies =
      userId === null ? [] : this.options.copies.map(({ key }) => this.copies.read(key, userId));
    const hasCopy = copies.some((copy) => copy !== null);
    if (!offset && hasCopy) this.loaded.set(copies.flatMap((copy) => copy ?? []));
    this.options.tellFailure(error, hasCopy || !!this.loaded().length);
  }
}
