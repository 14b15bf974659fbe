import { Component, input, output } from '@angular/core';

import type { Booking } from '../../backend/bookings/booking';
import { BookingCarSharingComponent } from '../car-sharing/booking-car-sharing';
import { BookingDefaultComponent } from './booking-default';

/** The card for a booking, whatever its kind. */
@Component({
  selector: 'app-booking-card',
  imports: [BookingCarSharingComponent, BookingDefaultComponent],
  template: `
    @switch (booking().mobilityType) {
      @case ('CAR_SHARING') {
        <app-booking-car-sharing
          [booking]="booking()"
          [disableButtons]="disableButtons()"
          [ticketClicked]="open()"
          (changeBookingEmitter)="changeBookingEmitter.emit()"
        />
      }
      @default {
        <app-booking-default [booking]="booking()" [ticketClicked]="open()" />
      }
    }
  `,
})
export class BookingCardComponent {
  readonly booking = input.required<Booking>();
  readonly disableButtons = input(false);
  /** Begins with its details. */
  readonly open = input(false);
  /** What has changed puts it elsewhere in its list. */
  readonly changeBookingEmitter = output<void>();
}
