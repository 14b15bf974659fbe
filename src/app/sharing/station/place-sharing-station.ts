import { Component, input, output, viewChild } from '@angular/core';

import type { Place } from '../../backend/places/place';
import { StationBikesComponent } from './station-bikes';
import { StationCarsComponent } from './station-cars';

/** The vehicles of a station: cars for a selected period, bikes for immediate use. */
@Component({
  selector: 'app-place-sharing-station',
  imports: [StationBikesComponent, StationCarsComponent],
  template: `
    @if (place().placeType === 'CAR_SHARING_STATION') {
      <app-station-cars
        [place]="place()"
        (openTimelinePressed)="openTimelinePressed.emit()"
        (placeSelected)="placeSelected.emit($event)"
      />
    } @else {
      <app-station-bikes
        [place]="place()"
        [showDownButton]="showDownButton()"
        (downButtonPressed)="downButtonPressed.emit()"
        (placeSelected)="placeSelected.emit($event)"
      />
    }
  `,
})
export class PlaceSharingStationComponent {
  readonly place = input.required<Place>();
  readonly showDownButton = input(false);
  readonly placeSelected = output<Place>();
  readonly downButtonPressed = output<void>();
  readonly openTimelinePressed = output<void>();

  private readonly cars = viewChild(StationCarsComponent);
  private readonly bikes = viewChild(StationBikesComponent);

  refresh(): void {
    this.cars()?.refresh();
    this.bikes()?.refresh();
  }
}
