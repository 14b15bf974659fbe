import type { Place } from '../../src/app/backend/places/place';
import { isCrowded } from '../config/config.ts';
import { notFound, type Call, type Route } from '../server/http.ts';
import { fromLngLat } from '../town/index.ts';
import { areaOf, listOf, numberOf, offeredBy } from './area.ts';
import { addressNear, crowdedPlaces, position, spots } from './spots.ts';

/** Places in a window or around a point, of the types asked for, and of the providers switched on. */
function area(call: Call): Place[] {
  const types = listOf(call, 'placeOrOtherMobilityTypes');
  const providers = listOf(call, 'provider');
  const inside = areaOf(call);
  return (isCrowded(call.state) ? crowdedPlaces() : spots().places)
    .filter(({ at, place }) => {
      const asked = [place.placeType, ...(place.otherMobilityTypes ?? [])];
      return (
        asked.some((type) => types.includes(type)) && offeredBy(place, providers) && inside(at)
      );
    })
    .map(({ place }) => place);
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
