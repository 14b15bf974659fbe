import type { Place } from '../../src/app/backend/places/place';
import { notFound, type Call, type Route } from '../server/http.ts';
import { distance } from '../town/geometry.ts';
import { fromLngLat } from '../town/index.ts';
import { areaOf, listOf, numberOf, positionOf } from './area.ts';
import { addressNear, position, simple, spots } from './spots.ts';

/** Kinds of places that belong to nobody's offer, and so to no provider that could be left out. */
const PUBLIC = ['BUS_STOP', 'RAIL_STATION', 'MOBILITAETSSTATION', 'POI', 'CHARGING_STATION'];

const offeredBy = ({ placeType, provider }: Place, providers: readonly string[]) =>
  placeType === 'ADDRESS' || PUBLIC.includes(placeType) || providers.includes(provider ?? '');

/** Places in a window or around a point, of the types asked for, and of the providers switched on. */
function area(call: Call): Place[] {
  const types = listOf(call, 'placeOrOtherMobilityTypes');
  const providers = listOf(call, 'provider');
  const inside = areaOf(call);
  return spots()
    .places.filter(({ at, place }) => {
      const asked = [place.placeType, ...(place.otherMobilityTypes ?? [])];
      return (
        asked.some((type) => types.includes(type)) && offeredBy(place, providers) && inside(at)
      );
    })
    .map(({ place }) => place);
}

const INTENTS: ReadonlyMap<string | null, readonly string[]> = new Map([
  ['STOPS', ['BUS_STOP', 'RAIL_STATION', 'ON_DEMAND_SPOT']],
  ['ADDRESS', ['ADDRESS']],
  ['TAXI', ['ADDRESS']],
  ['SHARING', ['BIKE_SHARING_STATION', 'CAR_SHARING_STATION']],
  ['POI', ['POI']],
]);

/** A text search as people type: parts of words in any order, the best match and the nearest first. */
function search(call: Call): { dtos: Place[]; totalCount: number } {
  const { query } = call;
  const [offset, most] = [numberOf(call, 'offset', 0), numberOf(call, 'maxResults', 10)];
  const focus = positionOf(call, 'focusLatitude', 'focusLongitude') ?? [0, 0];
  const words = simple(query.get('searchText') ?? '')
    .split(/[\s,]+/)
    .filter(Boolean);
  if (!words.length) return { dtos: [], totalCount: 0 };
  const wanted = listOf(call, 'placeTypes');
  const intent = INTENTS.get(query.get('searchIntent'));
  const providers = listOf(call, 'mobilityProviders');
  const { places, addresses } = spots();
  const found = [...places, ...addresses]
    .filter(({ place, words: text }) => {
      const type = place.placeType;
      const fits = (!wanted.length || wanted.includes(type)) && (!intent || intent.includes(type));
      const offered = !providers.length || offeredBy(place, providers);
      return fits && offered && words.every((word) => text.includes(word));
    })
    .map(({ place, words: text, at }) => ({
      place,
      order: (text.startsWith(words[0]) ? 0 : 100_000) + distance(at, focus),
    }))
    .sort((a, b) => a.order - b.order);
  return {
    dtos: found.slice(offset, offset + most).map(({ place }) => place),
    totalCount: found.length,
  };
}

/** Further away than this (metres) a position is not in the region. */
const FARTHEST = 3_000;

function nearestAddress(call: Call): Place {
  const at = fromLngLat(numberOf(call, 'lng'), numberOf(call, 'lat'));
  const nearest = addressNear(at, FARTHEST);
  if (!nearest) throw notFound();
  return { ...nearest.place, id: null, ...position(at) };
}

export const placeRoutes: readonly Route[] = [
  ['GET', '/corvane/rest/areainformation', area],
  ['GET', '/corvane/rest/places/search', search],
  ['GET', '/corvane/rest/places/reverseGeoCode', nearestAddress],
  [
    'GET',
    '/corvane/rest/places/:id',
    ({ params }) => {
      const found = spots().byId.get(Number(params['id']));
      if (!found) throw notFound();
      return found.place;
    },
  ],
];
