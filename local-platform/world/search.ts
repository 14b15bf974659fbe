import type { Place } from '../../src/app/backend/places/place';
import type { Call, Route } from '../server/http.ts';
import { distance } from '../town/geometry.ts';
import { listOf, numberOf, offeredBy, positionOf } from './area.ts';
import { simple, spots, type Spot } from './spots.ts';

const INTENTS: ReadonlyMap<string | null, readonly string[]> = new Map([
  ['STOPS', ['BUS_STOP', 'RAIL_STATION', 'ON_DEMAND_SPOT']],
  ['ADDRESS', ['ADDRESS']],
  ['TAXI', ['ADDRESS']],
  ['SHARING', ['BIKE_SHARING_STATION', 'CAR_SHARING_STATION']],
  ['POI', ['POI']],
]);

/** A slip of the finger: one letter too many, too few, wrong or swapped with the next. */
function isNearMiss(typed: string, word: string): boolean {
  if (typed.length < 5) return false;
  let same = 0;
  while (same < typed.length && typed[same] === word[same]) same++;
  const rest = typed.slice(same + 1);
  return (
    word.startsWith(rest, same) ||
    word.startsWith(typed.slice(same), same + 1) ||
    word.startsWith(rest, same + 1) ||
    word.startsWith(typed[same + 1] + typed[same] + typed.slice(same + 2), same)
  );
}

/** What begins with the typed text comes first; house numbers only after all that has a name. */
function rank({ words, place }: Spot, typed: readonly string[]): number {
  const named = place.placeType !== 'ADDRESS' || typed.some((word) => /\d/.test(word));
  return (words.startsWith(typed[0]) ? 0 : 2) + (named ? 0 : 1);
}

/** A text search as people type: parts of words in any order, and the nearest first. */
function search(call: Call): { dtos: Place[]; totalCount: number } {
  const { query } = call;
  const [offset, most] = [numberOf(call, 'offset', 0), numberOf(call, 'maxResults', 10)];
  const focus = positionOf(call, 'focusLatitude', 'focusLongitude') ?? [0, 0];
  const typed = simple(query.get('searchText') ?? '')
    .split(/[\s,]+/)
    .filter(Boolean);
  if (!typed.length) return { dtos: [], totalCount: 0 };

  const wanted = listOf(call, 'placeTypes');
  const intent = INTENTS.get(query.get('searchIntent'));
  const providers = listOf(call, 'mobilityProviders');
  const { places, addresses } = spots();
  const asked = [...places, ...addresses].filter(
    ({ place }) =>
      (!wanted.length || wanted.includes(place.placeType)) &&
      (!intent || intent.includes(place.placeType)) &&
      (!providers.length || offeredBy(place, providers)),
  );
  const holding = (fits: (typed: string, words: string) => boolean) =>
    asked.filter(({ words }) => typed.every((word) => fits(word, words)));
  const exact = holding((word, words) => words.includes(word));
  const found = exact.length
    ? exact
    : holding(
        (word, words) =>
          words.includes(word) || words.split(/[\s,]+/).some((one) => isNearMiss(word, one)),
      );
  const sorted = found
    .map((spot) => ({ spot, rank: rank(spot, typed), far: distance(spot.at, focus) }))
    .sort((a, b) => a.rank - b.rank || a.far - b.far);
  return {
    dtos: sorted.slice(offset, offset + most).map(({ spot }) => spot.place),
    totalCount: found.length,
  };
}

export const searchRoutes: readonly Route[] = [['GET', '/corvane/rest/places/search', search]];
