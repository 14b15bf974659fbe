import { Component, DestroyRef, inject, input, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { AccountScope } from '../../core/account/account-scope';
import { isAlike } from '../../core/load/is-alike';
import { MapService } from '../../core/position/map.service';
import type { MapboxMapComponent } from '../../map/mapbox-map/mapbox-map';
import { MapboxMapService } from '../../map/state/mapbox-map.service';
import {
  RideCourse,
  RideEnds,
  ZenOnDemandBodyComponent,
} from '../../on-demand/mode-body/mode-body';
import {
  BottomSheetFlowService,
  ScreenOnDemandFlow,
} from '../../on-demand/state/bottom-sheet-flow.service';
import { OnDemandFlowService } from '../../on-demand/state/on-demand-flow.service';
import { HomeModes } from '../state/home-modes.service';
import { offsetAboveSheet } from '../state/home-modes';
import { HomeSelection } from '../state/home-selection';
import { courseOf, viewOfRide } from './ride-view';

/** The on-demand buses of the home screen: what their booking reports is drawn on its map. */
@Component({
  selector: 'app-on-demand-mode',
  imports: [ZenOnDemandBodyComponent],
  template: `
    <app-zen-on-demand-body
      [bottomSheetFullScreen]="bottomSheetFullScreen()"
      [isMapFree]="selection.sheet() === 'mode'"
      (handleDestination)="drawOnDemandPlaces($event)"
      (handleRideJourney)="drawOnDemandJourney($event)"
      (handleFocusMode)="handleFocusMode.emit($event)"
    />
  `,
})
export class OnDemandMode {
  private readonly distances = inject(MapService);
  private readonly drawings = inject(MapboxMapService);
  private readonly flow = inject(OnDemandFlowService);
  private readonly modes = inject(HomeModes);
  private readonly pages = inject(BottomSheetFlowService);
  protected readonly selection = inject(HomeSelection);

  readonly map = input.required<MapboxMapComponent>();
  /** Pixels, by the sheet. */
  readonly coveredHeight = input.required<number>();
  readonly bottomSheetFullScreen = input(false);
  readonly handleFocusMode = output<boolean>();

  constructor() {
    inject(AccountScope)
      .userId$.pipe(takeUntilDestroyed())
      .subscribe((userId) => {
        const { drawnFor = userId } = this.flow;
        if (drawnFor !== userId) this.clearRide();
        this.flow.drawnFor = userId;
      });
    inject(DestroyRef).onDestroy(() => this.leave());
  }

  protected drawOnDemandPlaces({ startPlace, endPlace }: RideEnds): void {
    const { start, end } = this.drawings.ride();
    // Who comes back to the screen finds the map as it was.
    if (isAlike(start, startPlace) && isAlike(end, endPlace)) return;
    this.drawings.removeOnDemandPlaceFromMap();
    if (startPlace) this.drawings.addOnDemandStartPlace(startPlace);
    if (endPlace) this.drawings.addOnDemandEndPlace(endPlace);
    if (startPlace && endPlace && !isAlike(startPlace, endPlace)) {
      this.drawings.drawLineBetweenPlaces(startPlace, endPlace);
      this.map().fitToPlaces(startPlace, endPlace, this.coveredHeight());
    } else {
      this.map().focusOnPlace(
        startPlace ?? endPlace ?? null,
        offsetAboveSheet(this.coveredHeight()),
      );
    }
  }

  protected drawOnDemandJourney({ journey }: RideCourse): void {
    const course = journey && courseOf(journey);
    if (isAlike(course, this.drawings.ride().journey)) return;
    if (!course) return this.drawings.removeOnDemandJourneyFromMap();
    this.drawings.drawOnDemandJourney(course);
    const view = viewOfRide(course, this.distances, innerWidth);
    if (!view) return;
    const { lat: latitude, lng: longitude, zoom } = view;
    this.map().focusOnPlace({ latitude, longitude }, -innerHeight / 4, zoom);
  }

  /** Unless a login has just brought back what was prepared. */
  private clearRide(): void {
    this.drawings.removeOnDemandPlaceFromMap();
    this.drawings.removeOnDemandJourneyFromMap();
    this.pages.setActiveContentIndex$(ScreenOnDemandFlow.ACTIVE_BOOKINGS_VIEW);
    if (!this.flow.getIsSavedBooking()) this.flow.resetOnDemandBooking();
  }

  private leave(): void {
    // Who comes back sees the ride that comes next.
    this.flow.setActiveBooking$(null);
    if (this.modes.mode() === 'ON_DEMAND') {
      // Only another page: the ride is there again afterwards, the stop is not.
      if (this.selection.place()) this.selection.clear();
      return;
    }
    this.clearRide();
    this.drawings.setShowOnDemandSpots(false);
    this.drawings.setShowOnDemandServiceArea(false);
  }
}
