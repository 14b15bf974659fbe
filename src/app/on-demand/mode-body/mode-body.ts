import { Component, computed, effect, inject, input, output, untracked } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import {
  combineLatestWith,
  distinctUntilChanged,
  filter,
  map,
  of,
  startWith,
  Subject,
  switchMap,
} from 'rxjs';

import type { OnDemandProvider, OnDemandRide } from '../../backend/on-demand/on-demand';
import { ProviderParameterUtils } from '../../backend/on-demand/provider-parameter-utils';
import type { Journey } from '../../backend/journeys/journey';
import type { Place } from '../../backend/places/place';
import { isAlike } from '../../core/load/is-alike';
import { loadStates, newest, shownValue } from '../../core/load/load-state';
import { TextPipe } from '../../core/text/text.pipe';
import { MapboxMapService } from '../../map/state/mapbox-map.service';
import { AdditionalInformationComponent } from '../../ui-kit/additional-information/additional-information';
import { LoadFailedComponent } from '../../ui-kit/load-failed/load-failed';
import { CurrentRide } from '../current-ride/current-ride';
import { ServiceAreaSelectionComponent } from '../service-area-selection/service-area-selection';
import { NextRide } from '../state/next-ride.service';
import { OnDemandFlowService } from '../state/on-demand-flow.service';
import { ServiceAreas } from '../state/service-areas';

/** Where the ride is to begin and to end, as far as it is known. */
export interface RideEnds {
  readonly startPlace?: Place | null;
  readonly endPlace?: Place | null;
}

/** A booked ride; without a journey there is none any more. */
export interface RideCourse {
  readonly journey: Journey | null;
  readonly providerName: string | null;
}

/**
 * Where on-demand buses drive, and the customer's next ride. Rides will be booked here: what is drawn
 * on the map meanwhile, the host hears from it.
 */
@Component({
  selector: 'app-zen-on-demand-body',
  imports: [
    AdditionalInformationComponent,
    CurrentRide,
    LoadFailedComponent,
    ServiceAreaSelectionComponent,
    TextPipe,
  ],
  templateUrl: './mode-body.html',
  styleUrl: './mode-body.scss',
})
export class ZenOnDemandBodyComponent {
  private readonly areas = inject(ServiceAreas);
  private readonly flow = inject(OnDemandFlowService);
  private readonly map = inject(MapboxMapService);
  private readonly nextRide = inject(NextRide);

  readonly bottomSheetFullScreen = input(false);
  /** Nothing else is chosen there, which would go out of sight. */
  readonly isMapFree = input(true);
  readonly handleDestination = output<RideEnds>();
  readonly handleRideJourney = output<RideCourse>();
  /** The booking wants the sheet to itself. */
  readonly handleFocusMode = output<boolean>();

  private readonly again$ = new Subject<void>();
  private readonly loading = toSignal(
    this.again$.pipe(
      startWith(undefined),
      switchMap(() => loadStates(this.areas.loadProviders$())),
    ),
    { requireSync: true },
  );
  private readonly providers = toSignal(this.flow.getProviders$(), { requireSync: true });
  private readonly shownProvider = toSignal(this.flow.getSelectedProvider$());
  protected readonly serviceAreas = computed(() => {
    this.shownProvider(); // may be that of a stop which was chosen elsewhere: it is marked then
    return this.providers().map((provider) => ({
      id: provider.id,
      label: ProviderParameterUtils.getValue(provider, 'ON_DEMAND_AREA_NAME'),
      subLabel: ProviderParameterUtils.getValue(provider, 'DISPLAY_NAME'),
    }));
  });

  private chosenId?: OnDemandProvider['id'];
  /** The passenger wants to see another area than before. */
  private isChanged = false;
  private readonly chosen$ = new Subject<OnDemandProvider>();
  protected readonly details = toSignal(
    this.chosen$.pipe(
      newest((provider) =>
        this.areas.loadDetails$(provider).pipe(map((details) => ({ provider, details }))),
      ),
    ),
  );

  protected readonly isSearching = computed(() =>
    [this.loading().state, this.details()?.state].includes('loading'),
  );

  protected readonly bookings = toSignal(
    toObservable(this.providers).pipe(
      filter((providers) => !!providers.length),
      distinctUntilChanged((one, other) => namesOf(one) === namesOf(other)),
      combineLatestWith(this.flow.getActiveBooking$()),
      switchMap(([providers, wanted]) =>
        wanted ? this.nextRide.ride$(wanted) : this.nextRide.follow$(providers),
      ),
    ),
  );
  protected readonly ride = computed(() => shownValue(this.bookings() ?? { state: 'loading' }));
  /** It is on the map until it has ended. */
  private readonly rideAhead = computed(
    () => {
      const ride = this.ride();
      return ride && AHEAD.includes(ride.state) ? ride : null;
    },
    { equal: isAlike },
  );
  private readonly knowsRide = computed(() => (this.bookings()?.state ?? 'loading') !== 'loading');

  private readonly booking = toSignal(this.flow.getOnDemandBooking$(), { requireSync: true });
  protected readonly ends = computed<RideEnds>(
    () => ({ startPlace: this.booking().start, endPlace: this.booking().end }),
    { equal: isAlike },
  );
  protected readonly hasEnds = computed(() => !!this.ends().startPlace || !!this.ends().endPlace);

  constructor() {
    effect(() => {
      const [first, ...more] = this.providers();
      if (first && !more.length) untracked(() => this.choose(first));
    });
    effect(() => {
      const ride = this.rideAhead();
      if (!this.knowsRide()) return;
      const [journey, providerName] = [ride?.journeyDTO ?? null, ride?.provider.name ?? null];
      untracked(() => this.handleRideJourney.emit({ journey, providerName }));
    });
    effect(() => {
      const ends = this.ends();
      if (!this.rideAhead()) untracked(() => this.handleDestination.emit(ends));
    });
    effect(() => {
      const load = this.details();
      const hasRide = !!this.rideAhead();
      if (load?.state !== 'answer' || !this.knowsRide()) return;
      const { provider, details } = load.value;
      untracked(() => {
        const isFirstToSee = this.isMapFree() && !hasRide && !this.hasEnds();
        this.areas.show(provider, details, isFirstToSee || this.isChanged);
      });
    });
    toObservable(this.rideAhead)
      .pipe(
        switchMap((ride) =>
          ride
            ? this.nextRide.vehicle$(ride).pipe(map((at) => [ride.provider, at] as const))
            : of([null, null] as const),
        ),
        takeUntilDestroyed(),
      )
      .subscribe(([provider, at]) => this.map.showOnDemandVehicleLocationOnMap(provider, at));
  }

  protected handleServiceAreaChanged(id: string): void {
    const provider = this.providers().find((one) => String(one.id) === id);
    if (provider) this.choose(provider);
  }

  protected tryAgain(): void {
    this.again$.next();
  }

  private choose(provider: OnDemandProvider): void {
    if (provider.id === this.chosenId && this.details()?.state !== 'failed') return;
    this.chosenId = provider.id;
    this.areas.select(provider.id);
    const former = this.flow.getSelectedProvider();
    if (former?.id !== provider.id) this.areas.hide();
    this.isChanged = !!former && former.id !== provider.id;
    // What was chosen in another area is not served from here.
    if (this.isChanged) this.flow.setLocation();
    this.chosen$.next(provider);
  }
}

const AHEAD: readonly OnDemandRide['state'][] = ['PLANNED', 'CONFIRMED', 'ACTIVE'];

const namesOf = (providers: readonly OnDemandProvider[]) =>
  providers.map(({ name }) => name).join();
