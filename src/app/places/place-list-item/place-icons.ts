import type { Place } from '../../backend/places/place';
import { typeIcon } from '../../ui-kit/type-icon/type-icon';

const BUSES = ['BUS', 'PUBLIC_TRANSPORT'];

/** What a place is and what else is there, each sign once: first its own, then the others from the last. */
export function placeIcons({ placeType, otherMobilityTypes }: Place): string[] {
  const others = otherMobilityTypes ?? [];
  // Stops of every kind come as bus stops.
  const noBuses =
    placeType === 'BUS_STOP' && others.length && !others.some((type) => BUSES.includes(type));
  const types = [...(noBuses ? [] : [placeType]), ...others.toReversed()];
  return [...new Set(types.map(typeIcon).filter((icon) => icon !== null))];
}
