import { Component, computed, effect, inject, input, output, untracked } from '@angular/core';

import type { Booking } from '../../backend/bookings/booking';
import { FailureAlert } from '../../core/errors/failure-alert';
import { LoggerService } from '../../core/log/logger.service';
import { TextPipe } from '../../core/text/text.pipe';
import { ProgressComponent } from '../../ui-kit/progress/progress';
import { BookingCardComponent } from '../card/booking-card';
import { CardGhostsComponent } from '../card/card-ghosts';
import { cardFocus } from '../card/focus-card';
import { BookingCombinedComponent } from '../combined/booking-combined';
import { BookingPages } from '../state/booking-pages';
import {
  LAST_RECENT_BOOKINGS_KEY,
  LAST_RECENT_COMBINED_BOOKINGS_KEY,
} from '../state/offline-booking-cache';

const isJourney = ({ mobilityType }: Booking) => mobilityType === 'COMBINED';
const isSingle = (booking: Booking) => !isJourney(booking);

/** What the customer has booked of late, his journeys apart. */
@Component({
  selector: 'app-booking-recent',
  imports: [
    BookingCardComponent,
    BookingCombinedComponent,
    CardGhostsComponent,
    ProgressComponent,
    TextPipe,
  ],
  templateUrl: './booking-recent.html',
  styles: `
    :host {
      display: block;
      padding-block-start: 16px;
    }
  `,
})
export class BookingRecentComponent {
  private readonly failure = inject(FailureAlert);
  private readonly logger = inject(LoggerService);
  private readonly text = inject(TextPipe);

  readonly descending = input(true);
  /** Was opened by its link: comes first, with its details. */
  readonly showBooking = input<Booking | null>(null);
  /** Something may stand elsewhere in the list now. */
  readonly changeBookingEmitter = output<void>();

  protected readonly pages = new BookingPages({
    mode: 'RECENT',
    descending: this.descending,
    copies: [
      { key: LAST_RECENT_BOOKINGS_KEY, has: isSingle },
      { key: LAST_RECENT_COMBINED_BOOKINGS_KEY, has: isJourney },
    ],
    focus: cardFocus(),
    tellFailure: (error, hasCopy) => this.tellFailure(error, hasCopy),
  });
  private readonly others = computed(() =>
    this.pages.list().filter(({ id }) => id !== this.showBooking()?.id),
  );
  protected readonly bookingList = computed(() => this.others().filter(isSingle));
  protected readonly combinedBookingList = computed(() => this.others().filter(isJourney));

  constructor() {
    effect(() => {
      this.descending();
      untracked(() => this.pages.refresh());
    });
  }

  refresh(options?: { keeps: boolean }): void {
    this.pages.refresh(options);
  }

  private tellFailure(error: unknown, hasCopy: boolean): void {
    this.logger.reportToBackend(error, 'BookingRecentComponent.loadBookings');
    if (hasCopy) {
      this.failure.tell(
        error,
        this.text.transform(
          'BOOKINGS_TABS_RECENT_LOADBOOKINGS_ERROR_CACHED_BOOKINGS_HEADER',
          'Buchungen konnten nicht geladen werden',
        ),
        this.text.transform(
          'BOOKINGS_TABS_RECENT_LOADBOOKINGS_ERROR_CACHED_BOOKINGS_MESSAGE',
          'Deine Buchungen konnten nicht geladen werden! Die zuletzt angezeigten Buchungen werden angezeigt.',
        ),
      );
    } else {
      this.failure.tell(
        error,
        this.text.transform(
          'BOOKINGS_TABS_RECENT_LOADBOOKINGS_ERROR_HEADER',
          'Buchungen konnten nicht geladen werden',
        ),
        this.text.transform(
          'BOOKINGS_TABS_RECENT_LOADBOOKINGS_ERROR_MESSAGE',
          'Deine Buchungen konnten nicht geladen werden! Versuche es zu einem späteren Zeitpunkt erneut.',
        ),
      );
    }
  }
}
