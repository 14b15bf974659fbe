import { Component, input, output } from '@angular/core';

import type { Booking } from '../../backend/bookings/booking';
import type { Place } from '../../backend/places/place';
import { TextPipe } from '../../core/text/text.pipe';

/** Stands where a bike box will be booked, and says so. */
@Component({
  selector: 'app-bike-and-ride-body',
  imports: [TextPipe],
  template: `
    <p class="empty">
      {{ 'BIKE_AND_RIDE_NOT_THERE_YET' | text: 'Stellplätze kannst du hier noch nicht buchen.' }}
    </p>
  `,
})
export class BikeAndRideBodyComponent {
  readonly place = input.required<Place>();
  readonly activeBookings = input<readonly Booking[]>([]);
  readonly isBottomSheetOnFullscreen = input(false);
  readonly deselectPlace = output<void>();
}
