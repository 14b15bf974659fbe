import { Component, computed, effect, inject, input, output, untracked } from '@angular/core';

import type { Place } from '../../../backend/places/place';
import { PlaceService } from '../../../backend/places/place.service';
import type { MobilityTypeFilter } from '../../../core/formats/mobility-type-filter';
import { shownValue } from '../../../core/load/load-state';
import type { Position } from '../../../core/position/map.service';
import { TextPipe } from '../../../core/text/text.pipe';
import { PlaceCardComponent } from '../../../places/place-card/place-card';
import { nearby, NEARBY_RADIUS } from '../../state/nearby';

/** Metres: another corner has other stations. */
const JUMP = 25;

/** The stations around, each with what is there right now. */
@Component({
  selector: 'app-zen-sharing-place-wrapper',
  imports: [PlaceCardComponent, TextPipe],
  template: `
    @if (places(); as places) {
      <div class="rows">
        @for (place of places; track place.id ?? place.name) {
          <app-place-card
            [place]="place"
            [position]="position()"
            [loadAvailabilities]="true"
            (placeClicked)="placeClicked.emit($event)"
          />
        } @empty {
          <p class="empty">
            {{
              'ZEN_SHARING_PLACE_WRAPPER_NEARBY_NO_PLACE_TEXT'
                | text: 'Keine Stationen in der Nähe gefunden.'
            }}
          </p>
        }
      </div>
    } @else if (tellsFailure() && load().state === 'failed') {
      <p class="empty" role="status">
        {{
          'PLACE_SHARING_STATION_LOADING_ERROR_TITLE'
            | text: 'Verfügbarkeiten konnten nicht geladen werden.'
        }}
      </p>
    }
  `,
})
export class ZenSharingPlaceWrapperComponent {
  private readonly service = inject(PlaceService);

  readonly position = input<Position | null>();
  readonly filter = input<MobilityTypeFilter | null>();
  /** Not when the list above has just said so. */
  readonly tellsFailure = input(true);
  readonly placeClicked = output<Place>();
  /** False after each load, however it ended. */
  readonly processed = output<boolean>();

  protected readonly load = nearby(
    this.position,
    (position) => this.service.findPlacesNearby(position, NEARBY_RADIUS, this.filter()),
    JUMP,
  );
  protected readonly places = computed(() => shownValue(this.load()));

  constructor() {
    effect(() => {
      if (this.load().state !== 'loading') untracked(() => this.processed.emit(false));
    });
  }
}
