import { FavoriteUtils } from '../../backend/favorites/favorite-contents';
import type { Place } from '../../backend/places/place';
import type { JourneySearchFormData } from './journey-search-settings';

/** Replaces one or both places. Selecting the previous destination as the new start swaps them, and vice versa. */
export function withPlaces(
  data: JourneySearchFormData,
  startPlace: Place | null,
  endPlace: Place | null,
): JourneySearchFormData {
  const [start, end] = [data.startPlace, data.endPlace];
  return {
    ...data,
    startPlace: startPlace ?? (isSame(endPlace, start) ? end : start),
    endPlace: endPlace ?? (isSame(startPlace, end) ? start : end),
  };
}

const isSame = (one?: Place | null, other?: Place | null) =>
  !!one && !!other && FavoriteUtils.arePlacesSame(one, other);
