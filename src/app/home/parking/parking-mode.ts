import { Component, computed, inject, input, output } from '@angular/core';

import type { Place } from '../../backend/places/place';
import { MapService, type Position } from '../../core/position/map.service';
import { ZenParkingBodyComponent } from './parking-body';
import { parkingEntry } from './parking-entry';
import { ParkingBottomSheetComponent } from './parking-sheet';

/** The car parks around, and over them the chosen one: back shows them as they were. */
@Component({
  selector: 'app-parking-mode',
  imports: [ParkingBottomSheetComponent, ZenParkingBodyComponent],
  template: `
    @if (chosen(); as parking) {
      <app-parking-bottom-sheet
        [parking]="parking"
        [position]="user()"
        [isBottomSheetOnFullscreen]="isBottomSheetOnFullscreen()"
        (clickBackButton)="backClicked.emit()"
      />
    }
    <app-zen-parking-body
      [hidden]="chosen()"
      [position]="around()"
      [user]="user()"
      (parkingClicked)="placeClicked.emit($event.place)"
    />
  `,
})
export class ParkingMode {
  private readonly map = inject(MapService);

  /** The chosen car park. */
  readonly place = input<Place | null>();
  /** Where to look for them: the passenger's position, or the middle of the region. */
  readonly around = input<Position | null>();
  readonly user = input<Position | null>();
  readonly isBottomSheetOnFullscreen = input(false);
  readonly placeClicked = output<Place>();
  readonly backClicked = output();

  protected readonly chosen = computed(() => {
    const place = this.place();
    return place && parkingEntry(place, this.user(), this.map);
  });
}
