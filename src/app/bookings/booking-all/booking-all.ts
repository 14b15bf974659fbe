import { Component, input } from '@angular/core';

import { TextPipe } from '../../core/text/text.pipe';
import { ProgressComponent } from '../../ui-kit/progress/progress';
import { PullToRefreshComponent } from '../../ui-kit/pull-to-refresh/pull-to-refresh';
import { CardSkeletonsComponent } from '../../ui-kit/skeletons/card-skeletons';
import { BookingCardComponent } from '../card/booking-card';
import { injectCardFocus } from '../card/inject-card-focus';
import { ListEndComponent } from '../list-end/list-end';
import { bookingPages } from '../state/booking-pages';
import { LAST_ALL_BOOKINGS_KEY } from '../state/offline-booking-cache';

@Component({
  selector: 'app-booking-all',
  imports: [
    BookingCardComponent,
    CardSkeletonsComponent,
    ListEndComponent,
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
  readonly descending = input(true);

  readonly pages = bookingPages({
    mode: 'ALL',
    descending: this.descending,
    copies: [{ key: LAST_ALL_BOOKINGS_KEY, matches: () => true }],
    focus: injectCardFocus(),
    failure: {
      tag: 'BookingAllComponent.loadBookings',
      withoutCopy: {
        title: [
          'BOOKINGS_TABS_ALL_LOADBOOKINGS_ERROR_HEADER',
          'Buchungen konnten nicht geladen werden',
        ],
        text: [
          'BOOKINGS_TABS_ALL_LOADBOOKINGS_ERROR_MESSAGE',
          'Deine Buchungen konnten nicht geladen werden! Versuche es zu einem späteren Zeitpunkt erneut.',
        ],
      },
      withCopy: {
        title: [
          'BOOKINGS_TABS_ALL_LOADBOOKINGS_ERROR_CACHED_BOOKINGS_HEADER',
          'Buchungen konnten nicht geladen werden',
        ],
        text: [
          'BOOKINGS_TABS_ALL_LOADBOOKINGS_ERROR_CACHED_BOOKINGS_MESSAGE',
          'Deine Buchungen konnten nicht geladen werden! Die zuletzt angezeigten Buchungen werden angezeigt.',
        ],
      },
    },
  });
}
