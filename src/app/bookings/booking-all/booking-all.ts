import { Component, effect, inject, input, untracked } from '@angular/core';

import { FailureAlert } from '../../core/errors/failure-alert';
import { LoggerService } from '../../core/log/logger.service';
import { TextPipe } from '../../core/text/text.pipe';
import { ProgressComponent } from '../../ui-kit/progress/progress';
import { PullToRefreshComponent } from '../../ui-kit/pull-to-refresh/pull-to-refresh';
import { BookingCardComponent } from '../card/booking-card';
import { CardGhostsComponent } from '../card/card-ghosts';
import { cardFocus } from '../card/focus-card';
import { BookingPages } from '../state/booking-pages';
import { LAST_ALL_BOOKINGS_KEY } from '../state/offline-booking-cache';

/** Everything that the customer has ever booked. */
@Component({
  selector: 'app-booking-all',
  imports: [
    BookingCardComponent,
    CardGhostsComponent,
    ProgressComponent,
    PullToRefreshComponent,
    TextPipe,
  ],
  templateUrl: './booking-all.html',
  styles: `
    :host {
      display: block;
      padding-block-start: 16px;
    }
  `,
})
export class BookingAllComponent {
  private readonly failure = inject(FailureAlert);
  private readonly logger = inject(LoggerService);
  private readonly text = inject(TextPipe);

  readonly descending = input(true);

  protected readonly pages = new BookingPages({
    mode: 'ALL',
    descending: this.descending,
    copies: [{ key: LAST_ALL_BOOKINGS_KEY, has: () => true }],
    focus: cardFocus(),
    tellFailure: (error, hasCopy) => this.tellFailure(error, hasCopy),
  });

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
    this.logger.reportToBackend(error, 'BookingAllComponent.loadBookings');
    if (hasCopy) {
      this.failure.tell(
        error,
        this.text.transform(
          'BOOKINGS_TABS_ALL_LOADBOOKINGS_ERROR_CACHED_BOOKINGS_HEADER',
          'Buchungen konnten nicht geladen werden',
        ),
        this.text.transform(
          'BOOKINGS_TABS_ALL_LOADBOOKINGS_ERROR_CACHED_BOOKINGS_MESSAGE',
          'Deine Buchungen konnten nicht geladen werden! Die zuletzt angezeigten Buchungen werden angezeigt.',
        ),
      );
    } else {
      this.failure.tell(
        error,
        this.text.transform(
          'BOOKINGS_TABS_ALL_LOADBOOKINGS_ERROR_HEADER',
          'Buchungen konnten nicht geladen werden',
        ),
        this.text.transform(
          'BOOKINGS_TABS_ALL_LOADBOOKINGS_ERROR_MESSAGE',
          'Deine Buchungen konnten nicht geladen werden! Versuche es zu einem späteren Zeitpunkt erneut.',
        ),
      );
    }
  }
}
