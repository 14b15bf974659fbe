import { inject, Injectable } from '@angular/core';
import { forkJoin, map, Observable, of } from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import { TicketService } from '../../backend/tickets/ticket.service';
import { unlessLeft } from '../../core/http/unless-left';
import { CurrentBookings } from '../../bookings/state/current-bookings.service';
import { OpenOrders, OrderedRide } from '../../tickets/state/open-orders';
import type { Brought, JourneyOrder } from './journey-order';

/** Finds out what orders without an answer have brought: tickets, vehicles and buses. */
@Injectable({ providedIn: 'root' })
export class BroughtParts {
  private readonly bookings = inject(CurrentBookings);
  private readonly orders = inject(OpenOrders);
  private readonly tickets = inject(TicketService);

  /**
   * Of the orders that are open now, though another window may have its answer by the time somebody
   * subscribes. Nothing is asked for as long as every order was answered.
   */
  find$(): Observable<Brought> {
    const rides = this.orders.openRides();
    return forkJoin({
      tickets: this.orders.soldBefore$(),
      bookings: rides.length ? this.bookings.ask$() : of([]),
    }).pipe(
      map(({ tickets, bookings }) => {
        const found = rides.flatMap(({ orderId, ride }) => {
          const its = bookings.filter((booking) => isOf(ride, booking));
          if (its.length) this.orders.close(orderId);
          return its;
        });
        return { tickets, bookings: [...new Set(found)] };
      }),
    );
  }

  /** Before an order goes out. From then on it is open until somebody closes it. */
  open$({ text, ride }: JourneyOrder): Observable<string> {
    // Nothing that is there already may later be taken for what this order has brought.
    return forkJoin({
      tickets: this.tickets.getRecentTickets(true).pipe(
        map((answer) => answer?.dtos?.map(idOf)),
        unlessLeft(() => of(undefined)),
      ),
      bookings: ride
        ? this.bookings.ask$().pipe(unlessLeft(() => of(this.bookings.all())))
        : of([]),
    }).pipe(
      map(({ tickets, bookings }) =>
        this.orders.idFor({
          text,
          ticketName: null,
          before: tickets,
          ...(ride && { ride: { ...ride, before: bookings.map(idOf) } }),
        }),
      ),
    );
  }

  close(orderId: string): void {
    this.orders.close(orderId);
  }
}

const idOf = ({ id }: { readonly id: number }) => id;

const isOf = ({ begins, vehicleIds, before }: OrderedRide, booking: Booking): boolean => {
  const { id, status, mobilityType, beginLocalDateTime, bookingResourceId } = booking;
  if (before.includes(id) || status === 'PLANNED' || mobilityType === 'PUBLIC_TRANSPORT') {
    return false;
  }
  return (
    vehicleIds.includes(bookingResourceId ?? '') || begins.includes(beginLocalDateTime ?? 'never')
  );
};
