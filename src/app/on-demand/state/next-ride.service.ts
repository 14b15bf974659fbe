import { inject, Injectable } from '@angular/core';
import {
  catchError,
  combineLatest,
  defaultIfEmpty,
  distinctUntilChanged,
  EMPTY,
  filter,
  map,
  Observable,
  of,
  scan,
  startWith,
  switchMap,
} from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import type {
  OnDemandProvider,
  OnDemandProviderDetails,
  OnDemandRide,
  OnDemandVehicleLocation,
} from '../../backend/on-demand/on-demand';
import { OnDemandService } from '../../backend/on-demand/on-demand.service';
import { ProviderParameterUtils } from '../../backend/on-demand/provider-parameter-utils';
import { AccountScope } from '../../core/account/account-scope';
import { LoadState, shownValue } from '../../core/load/load-state';
import { Clock } from '../../core/time/clock';
import { Polls } from '../../core/time/polls';
import { ServiceAreas } from './service-areas';

const PAUSE = 60_000;
const MINUTE = 60_000;
// Unless the provider has its own
const VEHICLE_PAUSE_SECONDS = 10;
const VEHICLE_IS_NEAR_MINUTES = 10;

const isOpen = ({ status }: Booking) => status !== 'USED' && status !== 'CANCELLED';

/** The customer's booked ride that comes first, and the bus that drives it. */
@Injectable({ providedIn: 'root' })
export class NextRide {
  private readonly account = inject(AccountScope);
  private readonly areas = inject(ServiceAreas);
  private readonly clock = inject(Clock);
  private readonly polls = inject(Polls);
  private readonly rides = inject(OnDemandService);

  /** Null when there is none. One that ends meanwhile stays, and says why. */
  follow$(providers: readonly OnDemandProvider[]): Observable<LoadState<OnDemandRide | null>> {
    return this.account.userId$.pipe(
      switchMap((userId) => (userId === null ? of(NONE) : this.nextBooking$(providers))),
      distinctUntilChanged((one, other) => keyOf(one) === keyOf(other)),
      switchMap((load) => {
        const booking = shownValue(load);
        return booking ? this.ride$(booking) : of(load as LoadState<null>);
      }),
    );
  }

  /** Where its bus is, from shortly before it comes; null while nobody knows. */
  vehicle$(ride: OnDemandRide): Observable<OnDemandVehicleLocation | null> {
    const { provider, externalBookingId } = ride;
    const isTold = ProviderParameterUtils.getValue(provider, 'ON_DEMAND_HAS_LIVE_TRACKING');
    if (!isTold || !['CONFIRMED', 'ACTIVE'].includes(ride.state)) return of(null);
    return this.areas.loadDetails$(provider).pipe(
      catchError(() => of<Partial<OnDemandProviderDetails>>({})),
      switchMap((details) => {
        const pause = details.vehicleLocationUpdateIntervallInSec || VEHICLE_PAUSE_SECONDS;
        const near = details.vehicleLocationThresholdInMin ?? VEHICLE_IS_NEAR_MINUTES;
        return this.clock.minute$.pipe(
          map((now) => minutesUntil(ride, now) <= near),
          distinctUntilChanged(),
          switchMap((isNear) =>
            isNear
              ? this.polls.poll(pause * 1_000, () =>
                  this.rides.getVehicleLocation$(provider.name, externalBookingId),
                )
              : EMPTY,
          ),
        );
      }),
      map(shownValue),
      filter((location) => location !== undefined),
    );
  }

  /** Each provider has its own list: while one can't be asked, its last answer counts. */
  private nextBooking$(
    providers: readonly OnDemandProvider[],
  ): Observable<LoadState<Booking | null>> {
    const lists$ = providers.map(({ name }) =>
      this.polls.poll(PAUSE, () => this.rides.getActiveBookings$(name)),
    );
    return combineLatest(lists$).pipe(
      filter((loads) => loads.every(({ state }) => state !== 'loading')),
      scan((held: LoadState<Booking | null>, loads): LoadState<Booking | null> => {
        const lists = loads.map(shownValue).filter((list) => !!list);
        if (!lists.length) return loads[0] as LoadState<null>;
        const open = lists.flat().filter(isOpen).sort(byBegin);
        return { state: 'answer', value: open[0] ?? shownValue(held) ?? null };
      }, NONE),
      defaultIfEmpty(NONE),
      // Until then nothing is known of this customer, and the former one's ride is nobody's business.
      startWith<LoadState<Booking | null>>({ state: 'loading' }),
    );
  }

  /** One that the customer wants to see, whatever comes first. */
  ride$({ provider, bookingNumber }: Booking): Observable<LoadState<OnDemandRide | null>> {
    if (!provider || !bookingNumber) return of(NONE);
    return this.polls.poll(PAUSE, () => this.rides.getRide$(provider.name, bookingNumber));
  }
}

const NONE: LoadState<null> = { state: 'answer', value: null };

const keyOf = (load: LoadState<Booking | null>) =>
  `${load.state} ${shownValue(load)?.bookingNumber ?? ''}`;

const byBegin = (one: Booking, other: Booking) =>
  (one.beginLocalDateTime ?? '') < (other.beginLocalDateTime ?? '') ? -1 : 1;

export const minutesUntil = ({ journeyDTO }: OnDemandRide, now: Date): number =>
  Math.trunc(((journeyDTO?.departureTime ?? 0) - now.getTime()) / MINUTE);
