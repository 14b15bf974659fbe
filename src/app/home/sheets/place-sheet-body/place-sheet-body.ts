import { afterNextRender, Component, inject, input, output } from '@angular/core';

import type { Booking } from '../../../backend/bookings/booking';
import type { Place } from '../../../backend/places/place';
import { TextPipe } from '../../../core/text/text.pipe';
import { NearbyPlacesComponent } from '../../../places/nearby-places/nearby-places';
import { BikeAndRideBodyComponent } from '../../../sharing/bike-and-ride-body/bike-and-ride-body';
import { FastbookingComponent } from '../../../sharing/fastbooking/fastbooking';
import { PlaceBottomSheetService } from '../../state/place-bottom-sheet.service';
import { ChargingStationBodyComponent } from '../charging-station-body/charging-station-body';
import { PoiBodyComponent } from '../poi-body/poi-body';
import {
  SharingStationBodyComponent,
  StationVehicleSelection,
} from '../sharing-station-body/sharing-station-body';

/** These tell themselves when they have loaded; the sheet of an on-demand stop has a body of its own. */
const LOADS_ITSELF = ['BIKE_SHARING_STATION', 'CAR_SHARING_STATION', 'ON_DEMAND_SPOT'];

/** What a place's sheet shows below its head, by the kind of the place. */
@Component({
  selector: 'app-place-bottom-sheet-body',
  imports: [
    BikeAndRideBodyComponent,
    ChargingStationBodyComponent,
    FastbookingComponent,
    NearbyPlacesComponent,
    PoiBodyComponent,
    SharingStationBodyComponent,
    TextPipe,
  ],
  template: `
    @switch (place().placeType) {
      @case ('CAR_SHARING_STATION') {
        <app-fastbooking
          [place]="place()"
          [showDownButton]="false"
          (dataLoaded)="handleDataLoaded()"
          (openTimelinePressed)="openTimelinePressed.emit()"
          (placeSelected)="placeSelected.emit($event)"
        />
      }
      @case ('BIKE_SHARING_STATION') {
        <app-sharing-station-body
          [station]="place()"
          (dataLoaded)="handleDataLoaded()"
          (sharingVehicleSelected)="sharingVehicleCardClicked.emit($event)"
        />
      }
      @case ('ADDRESS') {
        <app-nearby-places
          [titleText]="
            'PLACE_BOTTOM_SHEET_BODY_NEARBY_WITH_PLACE_TITLE_TEXT' | text: 'Stationen in der Nähe'
          "
          [processingText]="
            'PLACE_BOTTOM_SHEET_BODY_NEARBY_WITH_PLACE_PROCESSING_TEXT'
              | text: 'Lade Stationen in der Nähe von &quot;[[1]]&quot;...' : place().name
          "
          [noPlacesFoundText]="
            'PLACE_BOTTOM_SHEET_BODY_NEARBY_WITH_PLACE_NO_PLACES_FOUND_TEXT'
              | text: 'Keine Stationen mit verfügbarer Mobilität gefunden'
          "
          [position]="{ lat: place().latitude, lng: place().longitude }"
          (placeSelected)="placeSelected.emit($event)"
        />
      }
      @case ('POI') {
        <app-poi-body [place]="place()" />
      }
      @case ('CHARGING_STATION') {
        <app-charging-station-body [place]="place()" />
      }
      @case ('BIKE_BOX') {
        <app-bike-and-ride-body
          [activeBookings]="activeBookings()"
          [isBottomSheetOnFullscreen]="isBottomSheetOnFullscreen()"
          [place]="place()"
          (deselectPlace)="placeSelected.emit(null)"
        />
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class PlaceBottomSheetBodyComponent {
  private readonly sheet = inject(PlaceBottomSheetService);

  readonly place = input.required<Place>();
  readonly activeBookings = input<readonly Booking[]>([]);
  readonly isBottomSheetOnFullscreen = input(false);
  readonly dataLoaded = output<void>();
  readonly openTimelinePressed = output<void>();
  /** Null: back to where the place was chosen. */
  readonly placeSelected = output<Place | null>();
  readonly sharingVehicleCardClicked = output<StationVehicleSelection>();

  constructor() {
    afterNextRender(() => {
      if (!LOADS_ITSELF.includes(this.place().placeType)) this.handleDataLoaded();
    });
  }

  protected handleDataLoaded(): void {
    this.dataLoaded.emit();
    this.sheet.setBodyLoaded(this.place());
  }
}
