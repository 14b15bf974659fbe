import { inject, Injectable } from '@angular/core';
import { catchError, defer, forkJoin, map, Observable, of, throwError } from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import { LoginLeft } from '../../core/http/http';
import { CurrentBookings } from '../../bookings/state/current-bookings.service';
import { OpenOrders, OrderedRide } from '../../tickets/state/open-orders';
import type { Brought, JourneyOrder } from './journey-order';

/** Finds out what orders without an answer have brought: tickets, vehicles and buses. */
@Injectable({ providedIn: 'root' })
export class BroughtParts {
  private readonly bookings = inject(CurrentBookings);
  private readonly orders = inject(OpenOrders);

  /** Nothing is asked for as long as every order was answered. */
  find$(): Observable<Brought> {
    return defer(() => {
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
    });
  }

  /** Before an order goes out. From then on it is open until somebody closes it. */
  open$({ text, ride }: JourneyOrder): Observable<string> {
    const order = { text, ticketName: null };
    if (!ride) return defer(() => of(this.orders.idFor(order)));
    // Another ride may begin at the same time.
    return this.bookings.ask$().pipe(
      catchError((error: unknown) =>
        error instanceof LoginLeft ? throwError(() => error) : of(this.bookings.all()),
      ),
      map((all) => all.map(({ id }) => id)),
      map((before) => this.orders.idFor({ ...order, ride: { ...ride, before } })),
    );
  }

  close(orderId: string): void {
    this.orders.close(orderId);
  }
}

const isOf = ({ begins, vehicleIds, before }: OrderedRide, booking: Booking): boolean => {
  const { id, status, mobilityType, beginLocalDateTime, bookingResourceId } = booking;
  if (before.includes(id) || status === 'PLANNED' || mobilityType === 'PUBLIC_TRANSPORT') {
    return false;
  }
  return (
    vehicleIds.includes(bookingResourceId ?? '') || begins.includes(beginLocalDateTime ?? 'never')
  );
};
