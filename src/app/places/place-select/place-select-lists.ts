import { Component, computed, input, model, output } from '@angular/core';

import type { FavoriteConnectionContent } from '../../backend/favorites/favorite-contents';
import type { Favorites } from '../../backend/favorites/favorites.service';
import { placeHasPlaceType } from '../../backend/places/last-selected-places.service';
import type { Place } from '../../backend/places/place';
import type { MobilityTypeFilter } from '../../core/formats/mobility-type-filter';
import { LoadState, shownValue } from '../../core/load/load-state';
import type { Position } from '../../core/position/map.service';
import { TextPipe } from '../../core/text/text.pipe';
import { InfoFieldComponent } from '../../ui-kit/info-field/info-field';
import { TabComponent, TabsComponent } from '../../ui-kit/tabs/tabs';
import { PlaceChoices } from '../place-choices/place-choices';

/** With fewer of them, one learns how to add some. */
const FEW = 3;

/** What there is to choose before anything is typed: the last places, and the favourites. */
@Component({
  selector: 'app-place-select-lists',
  imports: [InfoFieldComponent, PlaceChoices, TabComponent, TabsComponent, TextPipe],
  templateUrl: './place-select-lists.html',
})
export class PlaceSelectLists {
  readonly activeList = model.required<number>();
  readonly lastPlaces = input.required<readonly Place[]>();
  readonly frequentJourneys = input.required<readonly FavoriteConnectionContent[]>();
  readonly favorites = input.required<LoadState<Favorites> | null>();
  readonly filter = input<Partial<MobilityTypeFilter> | null>();
  readonly hideConnections = input(false);
  /** The favourite places stand above the ways. */
  readonly placesFirst = input(false);
  readonly position = input<Position | null>();
  readonly showFavoriteButton = input(true);
  readonly showJourneyButton = input(true);

  readonly placeChosen = output<Place>();
  readonly connectionChosen = output<FavoriteConnectionContent>();
  readonly favoriteAdded = output<Place>();

  private readonly known = computed(() => {
    const load = this.favorites();
    return load && shownValue(load);
  });
  protected readonly favoritePlaces = computed(() =>
    (this.known()?.places ?? []).filter(({ place }) => placeHasPlaceType(place, this.filter())),
  );
  protected readonly favoriteConnections = computed(() => this.known()?.connections ?? []);
  protected readonly areFew = computed(
    () => !!this.known() && this.favoritePlaces().length + this.favoriteConnections().length < FEW,
  );
}
