import { effect, inject, untracked } from '@angular/core';
import { defer, map, of } from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import { BookingService, BookingsQuery } from '../../backend/bookings/booking.service';
import { AccountScope } from '../../core/account/account-scope';
import { FailureAlert } from '../../core/errors/failure-alert';
import { PagedList } from '../../core/load/paged-list';
import { LoggerService } from '../../core/log/logger.service';
import { TextPipe } from '../../core/text/text.pipe';
import { BookingChanges } from './booking-changes';
import { BookingCopyKey, OfflineBookingCache } from './offline-booking-cache';

const MAX_RESULTS = 9;

type Text = readonly [key: string, german: string];
interface Words {
  readonly title: Text;
  readonly text: Text;
}

interface ListOptions {
  readonly mode: BookingsQuery['mode'];
  /** Another order begins the list anew. */
  readonly descending: () => boolean;
  /** Where the list is kept for when there is no network. */
  readonly copies: readonly {
    readonly key: BookingCopyKey;
    readonly has: (booking: Booking) => boolean;
  }[];
  /** The button for more has moved on: the focus goes to the first booking that it has brought. */
  readonly focus: (booking: Booking) => void;
  readonly failure: {
    /** The name under which the failure is reported. */
    readonly tag: string;
    readonly nothingToSee: Words;
    readonly lastSeen: Words;
  };
}

/** A list of the customer's bookings, each as it stands now, and without network as it was last seen. */
export function bookingPages(options: ListOptions): PagedList<Booking> {
  const account = inject(AccountScope);
  const bookings = inject(BookingService);
  const changes = inject(BookingChanges);
  const copies = inject(OfflineBookingCache);
  const failure = inject(FailureAlert);
  const logger = inject(LoggerService);
  const text = inject(TextPipe);

  const pages = new PagedList<Booking>({
    size: MAX_RESULTS,
    ask: (offset) =>
      defer(() => {
        // Before he has agreed to the terms.
        if ((account.asker() ?? 0) < 0) {
          logger.log('user not registered yet. maybe need to complete registration');
          return of([]);
        }
        const askedAt = changes.now();
        const { mode, descending } = options;
        return bookings
          .getBookings$({ mode, offset, maxResults: MAX_RESULTS, descending: descending() })
          .pipe(
            account.own(),
            map((page) => changes.listed(page, askedAt)),
          );
      }),
    hides: ({ mobilityType }) => mobilityType === 'PUBLIC_TRANSPORT',
    taken: (userId, next) => {
      if (next) options.focus(next);
      if (userId === null) return;
      const all = pages.list().map((one) => changes.latest(one));
      for (const { key, has } of options.copies) copies.write(key, userId, all.filter(has));
    },
    fail: (error, offset, userId) => {
      const known =
        userId === null ? [] : options.copies.map(({ key }) => copies.read(key, userId));
      const hasCopy = known.some((copy) => copy !== null);
      if (!offset && hasCopy) pages.show(known.flatMap((copy) => copy ?? []));
      const { tag, nothingToSee, lastSeen } = options.failure;
      const words = hasCopy || pages.list().length ? lastSeen : nothingToSee;
      logger.reportToBackend(error, tag);
      failure.tell(error, text.transform(...words.title), text.transform(...words.text));
    },
  });
  effect(() => {
    options.descending();
    untracked(() => pages.refresh());
  });
  return pages;
}
