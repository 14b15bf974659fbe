import { Component, input, output } from '@angular/core';

import type { Place } from '../../backend/places/place';
import { PlaceSharingStationComponent } from '../station/place-sharing-station';

/** What can be booked at a place. */
@Component({
  selector: 'app-fastbooking',
  imports: [PlaceSharingStationComponent],
  template: `
    <app-place-sharing-station
      [place]="place()"
      (openTimelinePressed)="openTimelinePressed.emit()"
      (placeSelected)="placeSelected.emit($event)"
    />
  `,
})
export class FastbookingComponent {
  readonly place = input.required<Place>();
  readonly showDownButton = input(false);
  readonly openTimelinePressed = output<void>();
  readonly placeSelected = output<Place>();
}
