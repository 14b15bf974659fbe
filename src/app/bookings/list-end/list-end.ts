import { Component, input } from '@angular/core';

import { TextPipe } from '../../core/text/text.pipe';
import type { BookingPages } from '../state/booking-pages';

/** Leads on below a list: to its next page, or on after a failure. Its content names the next page. */
@Component({
  selector: 'app-list-end',
  imports: [TextPipe],
  template: `
    @if (pages().failed()) {
      <button type="button" class="button outline" (click)="pages().retry()">
        {{ 'LOAD_RETRY' | text: 'Erneut versuchen' }}
      </button>
    } @else if (pages().hasMore() && pages().list().length) {
      <button
        type="button"
        class="button outline"
        [attr.aria-disabled]="pages().processing() || null"
        (click)="pages().loadMore()"
      >
        <ng-content />
      </button>
    }
  `,
})
export class ListEndComponent {
  readonly pages = input.required<BookingPages>();
}
