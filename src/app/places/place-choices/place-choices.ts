import { Component, computed, input, output } from '@angular/core';

import type {
  FavoriteConnectionContent,
  FavoritePlaceContent,
} from '../../backend/favorites/favorite-contents';
import type { Place } from '../../backend/places/place';
import type { Position } from '../../core/position/map.service';
import { PlaceListItem } from '../place-list-item/place-list-item';

/** Places to choose from, and ways between two of them: a tap on one chooses it. */
@Component({
  selector: 'app-place-choices',
  imports: [PlaceListItem],
  template: `
    @for (choice of choices(); track $index) {
      @if ('startPlace' in choice) {
        <button type="button" class="row" (click)="connectionChosen.emit(choice)">
          <span>
            <span class="end">{{ choice.startPlace.name }}</span>
            <span class="end">{{ choice.endPlace.name }}</span>
          </span>
        </button>
      } @else {
        <app-place-list-item
          [place]="choice.place"
          [status]="choice.title"
          [displayNameHighlight]="highlight()"
          [position]="position()"
          [showFavoriteButton]="showFavoriteButton()"
          [showJourneyButton]="showJourneyButton()"
          (placeClicked)="placeChosen.emit($event)"
          (placeFavoriteAdded)="favoriteAdded.emit($event)"
        />
      }
    }
  `,
  styles: `
    /* The sign of a way: a filled dot, a line, an open ring */
    .end {
      position: relative;
      display: block;
      padding-inline-start: 28px;
      overflow-wrap: anywhere;
    }
    .end::before {
      content: '';
      position: absolute;
      inset: 7px auto auto 4px;
      inline-size: 10px;
      block-size: 10px;
      border: 2px solid;
      border-radius: 50%;
    }
    .end:first-child::before {
      background: currentColor;
    }
    .end:first-child::after {
      content: '';
      position: absolute;
      inset: 16px auto -8px 8px;
      border-inline-start: 2px solid;
    }
  `,
  host: { class: 'rows' },
})
export class PlaceChoices {
  /** With the name that a passenger has given them, where they have one. */
  readonly places = input.required<readonly (Place | FavoritePlaceContent)[]>();
  readonly connections = input<readonly FavoriteConnectionContent[]>([]);
  readonly placesFirst = input(false);
  /** What was searched for. */
  readonly highlight = input<string>();
  readonly position = input<Position | null>();
  readonly showFavoriteButton = input(true);
  readonly showJourneyButton = input(true);
  readonly placeChosen = output<Place>();
  readonly connectionChosen = output<FavoriteConnectionContent>();
  readonly favoriteAdded = output<Place>();

  protected readonly choices = computed(() => {
    const places = this.places().map((one) => ('place' in one ? one : { place: one, title: '' }));
    return this.placesFirst()
      ? [...places, ...this.connections()]
      : [...this.connections(), ...places];
  });
}
