import { computed, inject, Signal, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import {
  catchError,
  combineLatest,
  EMPTY,
  map,
  merge,
  Observable,
  of,
  startWith,
  Subject,
  switchMap,
  tap,
} from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import { BookingService } from '../../backend/bookings/booking.service';
import type { FreeFloatingVehicle } from '../../backend/vehicles/free-floating-vehicle';
import { FreeFloatingService } from '../../backend/vehicles/free-floating.service';
import { AccountScope } from '../../core/account/account-scope';
import { backAgain$ } from './back-again';
import { currentRental } from './current-bookings';
import { CurrentBookings } from './current-bookings.service';

export interface BookedVehicle {
  readonly booking: Booking;
  readonly vehicle: FreeFloatingVehicle;
}

export interface ActiveRental {
  /** Null while the customer has none of this kind. */
  readonly shown: Signal<BookedVehicle | null>;
  reload(): void;
  remove(): void;
}

/**
 * The vehicle of one kind that the customer has right now. A car for tomorrow doesn't hide the
 * scooter that runs: each kind has its own. For field initialisers.
 */
export function activeRental(type: Signal<string>): ActiveRental {
  const bookings = inject(BookingService);
  const vehicles = inject(FreeFloatingService);
  const { rental } = inject(CurrentBookings);
  const shown = signal<BookedVehicle | null>(null);
  const reload$ = new Subject<void>();

  const withVehicle$ = (booking: Booking | null): Observable<BookedVehicle | null> => {
    if (!booking) return of(null);
    const { bookingResourceId, provider } = booking;
    if (!bookingResourceId || !provider) return EMPTY;
    return vehicles
      .getVehicleById(provider.name, bookingResourceId)
      .pipe(map((vehicle) => ({ booking, vehicle })));
  };
  // What the polls of the home screen tell: whatever has changed, it may be of this kind.
  const change = computed(() => {
    const { id, status, vehicleLocked } = rental() ?? {};
    return [id, status, vehicleLocked].join();
  });
  const account$ = inject(AccountScope).userId$.pipe(tap(() => shown.set(null)));
  combineLatest([
    toObservable(type),
    toObservable(change),
    account$,
    merge(reload$, backAgain$()).pipe(startWith(null)),
  ])
    .pipe(
      switchMap(([kind]) =>
        bookings.getCurrentBookings$().pipe(
          map((all) => all.filter(({ mobilityType }) => mobilityType === kind)),
          switchMap((all) => withVehicle$(currentRental(all, shown()?.booking))),
          catchError(() => EMPTY), // what is known stays
        ),
      ),
      takeUntilDestroyed(),
    )
    .subscribe((found) => shown.set(found));

  return {
    shown: shown.asReadonly(),
    reload: () => reload$.next(),
    remove: () => shown.set(null),
  };
}
