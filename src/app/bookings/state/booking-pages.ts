import { computed, DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  catchError,
  defer,
  EMPTY,
  expand,
  finalize,
  Observable,
  reduce,
  Subject,
  switchMap,
  tap,
} from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import { BookingService, BookingsQuery } from '../../backend/bookings/booking.service';
import { AccountScope } from '../../core/account/account-scope';
import { FailureAlert } from '../../core/errors/failure-alert';
import { LoginLeft } from '../../core/http/http';
import { LoggerService } from '../../core/log/logger.service';
import { TextPipe } from '../../core/text/text.pipe';
import { BookingChanges } from './booking-changes';
import { BookingCopyKey, OfflineBookingCache } from './offline-booking-cache';

const MAX_RESULTS = 9;

/** Which bookings to ask for: one page from `offset` on, and further ones while they begin before `end`. */
interface Part {
  readonly offset: number;
  readonly end: number;
}

type Text = readonly [key: string, german: string];
interface Words {
  readonly title: Text;
  readonly text: Text;
}

interface ListOptions {
  readonly mode: BookingsQuery['mode'];
  /** Another order begins the list anew. */
  readonly descending: () => boolean;
  /** Where it is kept for when there is no network. */
  readonly copies: readonly {
    readonly key: BookingCopyKey;
    readonly has: (booking: Booking) => boolean;
  }[];
  /** The button for more has moved on: what it has brought comes next. */
  readonly focus: (booking: Booking) => void;
  readonly failure: {
    /** Under which it is reported. */
    readonly tag: string;
    readonly nothingToSee: Words;
    readonly lastSeen: Words;
  };
}

/** A list of the customer's bookings, page by page. Created where `inject` works, gone with its view. */
export class BookingPages {
  private readonly account = inject(AccountScope);
  private readonly bookings = inject(BookingService);
  private readonly changes = inject(BookingChanges);
  private readonly copies = inject(OfflineBookingCache);
  private readonly failure = inject(FailureAlert);
  private readonly logger = inject(LoggerService);
  private readonly text = inject(TextPipe);

  /** A reload drops the page that is under way. */
  private readonly part$ = new Subject<Part>();
  private readonly loaded = signal<readonly Booking[]>([]);
  private offset = 0;
  private asked: Part = { offset: 0, end: 0 };

  readonly list = this.loaded.asReadonly();
  readonly processing = signal(false);
  readonly failed = signal(false);
  readonly hasMore = signal(true);
  readonly isEmpty = computed(() => !this.loaded().length && !this.processing());

  constructor(private readonly options: ListOptions) {
    this.part$
      .pipe(
        tap((part) => (this.asked = part)),
        switchMap((part) => this.load$(part)),
        takeUntilDestroyed(inject(DestroyRef)),
      )
      .subscribe();
    effect(() => {
      options.descending();
      untracked(() => this.refresh());
    });
  }

  /**
   * From the first page on. What is seen meanwhile is right as long as only time has passed: then the
   * list stays as long as it is, and nobody loses his place in it.
   */
  refresh({ keeps = false } = {}): void {
    if (!keeps) {
      this.loaded.set([]);
      this.offset = 0;
    }
    this.part$.next({ offset: 0, end: this.offset });
  }

  loadMore(): void {
    if (!this.processing()) this.part$.next({ offset: this.offset, end: 0 });
  }

  /** After a failure: what was to come, or all anew. */
  retry(): void {
    this.part$.next(this.asked);
  }

  private load$({ offset, end }: Part) {
    const userId = this.account.userId();
    return defer(() => {
      const askedAt = this.changes.now();
      this.processing.set(true);
      this.failed.set(false);
      return this.pages$(offset, end).pipe(
        this.account.own(),
        tap((bookings) => this.take(bookings, offset, askedAt, userId)),
      );
    }).pipe(
      catchError((error: unknown) => {
        this.fail(error, offset, userId);
        return EMPTY;
      }),
      finalize(() => this.processing.set(false)),
    );
  }

  private pages$(offset: number, end: number): Observable<readonly Booking[]> {
    const { mode, descending } = this.options;
    const page$ = (from: number) =>
      this.bookings.getBookings$({
        mode,
        offset: from,
        maxResults: MAX_RESULTS,
        descending: descending(),
      });
    return page$(offset).pipe(
      expand((page, index) => {
        const next = offset + (index + 1) * MAX_RESULTS;
        return isFull(page) && next < end ? page$(next) : EMPTY;
      }),
      reduce<readonly Booking[], readonly Booking[]>((all, page) => [...all, ...page], []),
    );
  }

  private take(
    page: readonly Booking[],
    offset: number,
    askedAt: number,
    userId: number | null,
  ): void {
    const former = offset ? this.loaded() : [];
    // Something new moves the others on to the next page.
    const known = new Set(former.map(({ id }) => id));
    const isNew = ({ id, mobilityType }: Booking) =>
      mobilityType !== 'PUBLIC_TRANSPORT' && !known.has(id) && !!known.add(id);
    const added = this.changes.listed(page, askedAt).filter(isNew);
    this.loaded.set([...former, ...added]);
    if (offset && added.length) this.options.focus(added[0]);
    this.offset = offset + page.length;
    this.hasMore.set(isFull(page));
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
    const { tag, nothingToSee, lastSeen } = this.options.failure;
    const { title, text } = hasCopy || this.loaded().length ? lastSeen : nothingToSee;
    this.logger.reportToBackend(error, tag);
    this.failure.tell(error, this.text.transform(...title), this.text.transform(...text));
  }
}

/** Also several pages at once: only the last one can be short. */
const isFull = ({ length }: readonly Booking[]) => length > 0 && length % MAX_RESULTS === 0;
