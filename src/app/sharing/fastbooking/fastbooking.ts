import { Component, input, output } from '@angular/core';

import type { Place } from '../../backend/places/place';
import { TextPipe } from '../../core/text/text.pipe';

/** Stands where the cars of a station will be booked, and says so. */
@Component({
  selector: 'app-fastbooking',
  imports: [TextPipe],
  template: `
    <p class="empty">
      {{
        'FASTBOOKING_NOT_THERE_YET' | text: 'Autos dieser Station kannst du hier noch nicht buchen.'
      }}
    </p>
  `,
})
export class FastbookingComponent {
  readonly place = input.required<Place>();
  readonly showDownButton = input(false);
  readonly openTimelinePressed = output<void>();
  readonly placeSelected = output<Place>();
}
