import { Component, DestroyRef, inject, input, output } from '@angular/core';

import { isAlike } from '../../core/load/is-alike';
import { MapService } from '../../core/position/map.service';
import type { MapboxMapComponent } from '../../map/mapbox-map/mapbox-map';
import { MapboxMapService } from '../../map/state/mapbox-map.service';
import { ZenOnDemandBodyComponent } from '../../on-demand/mode-body/mode-body';
import type { RideCourse, RideEnds } from '../../on-demand/mode-body/ride-on-map';
import { RideSteps } from '../../on-demand/state/ride-steps.service';
import { ownHeight } from '../home/own-height';
import { HomeModes } from '../state/home-modes.service';
import { offsetAboveSheet } from '../state/home-modes';
import { HomeSelection } from '../state/home-selection';
import { courseOf, viewOfRide } from './ride-view';

/** The on-demand buses of the home screen: what their booking reports is drawn on its map. */
@Component({
  selector: 'app-on-demand-mode',
  imports: [ZenOnDemandBodyComponent],
  styles: ':host { display: block; }',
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
  private readonly modes = inject(HomeModes);
  private readonly steps = inject(RideSteps);
  protected readonly selection = inject(HomeSelection);

  readonly map = input.required<MapboxMapComponent>();
  /** Pixels, by the sheet. */
  readonly coveredHeight = input.required<number>();
  readonly bottomSheetFullScreen = input(false);
  readonly handleFocusMode = output<boolean>();
  /** Pixels; so much of it should be seen. */
  readonly height = ownHeight();

  constructor() {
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
      this.map().fitToPlaces(startPlace, endPlace, this.covered());
    } else {
      this.map().focusOnPlace(startPlace ?? endPlace ?? null, offsetAboveSheet(this.covered()));
    }
  }

  protected drawOnDemandJourney({ journey }: RideCourse): void {
    const course = journey && courseOf(journey);
    if (isAlike(course, this.drawings.ride().journey)) return;
    if (!course) return this.drawings.removeOnDemandJourneyFromMap();
    this.drawings.drawOnDemandJourney(course);
    const free = innerHeight - this.covered();
    const view = viewOfRide(course, this.distances, Math.min(innerWidth, free));
    if (!view) return;
    const { lat: latitude, lng: longitude, zoom } = view;
    this.map().focusOnPlace({ latitude, longitude }, -this.covered() / 2, zoom);
  }

  /** The sheet is as high as what stands in it, but leaves some of the map. */
  private covered(): number {
    return Math.max(this.coveredHeight(), Math.min(this.height(), 0.7 * innerHeight));
  }

  private leave(): void {
    if (this.modes.mode() === 'ON_DEMAND') {
      // Only another page: the ride is there again afterwards, the stop is not.
      if (this.selection.place()) this.selection.clear();
      return;
    }
    this.steps.forget();
    this.drawings.removeOnDemandPlaceFromMap();
    this.drawings.removeOnDemandJourneyFromMap();
    this.drawings.setShowOnDemandSpots(false);
    this.drawings.setShowOnDemandServiceArea(false);
  }
}
