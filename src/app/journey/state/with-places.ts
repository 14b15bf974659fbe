import { FavoriteUtils } from '../../backend/favorites/favorite-contents';
import type { Place } from '../../backend/places/place';
import type { JourneySearchFormData } from './journey-search-settings';

/** The form with one end chosen anew, or both. Who leaves from where he has gone to is on his way back. */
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
