import type { Place } from '../../src/app/backend/places/place';
import { notFound, Refusal, type Call, type Route } from '../server/http.ts';
import type { Address } from '../town/city.ts';
import { distance, type Point } from '../town/geometry.ts';
import { fromLngLat, morlen, toLngLat } from '../town/index.ts';
import type { Stop } from '../town/network.ts';
import type { Station } from '../town/sharing.ts';
import { areaOf, listOf } from './area.ts';

interface Spot {
  readonly at: Point;
  readonly place: Place;
  /** The text that a search looks through, without accents and abbreviations. */
  readonly words: string;
}

const position = (at: Point) => {
  const [longitude, latitude] = toLngLat(at);
  return { latitude: round(latitude), longitude: round(longitude) };
};
const round = (degrees: number) => Math.round(degrees * 1e6) / 1e6;

const simple = (text: string) =>
  text
    .toLowerCase()
    .replace(/str(\.|\b)/g, 'strasse')
    .replaceAll('ß', 'ss')
    .replaceAll('ä', 'ae')
    .replaceAll('ö', 'oe')
    .replaceAll('ü', 'ue');

const spot = (at: Point, place: Omit<Place, 'latitude' | 'longitude'>): Spot => ({
  at,
  place: { ...place, ...position(at) },
  words: simple(`${place.name} ${place.street ?? ''} ${place.number ?? ''} ${place.city ?? ''}`),
});

const stopSpot = ({ id, name, at, rail, lines }: Stop): Spot => {
  const kinds = [...lines].map((line) =>
    rail ? 'RAILWAY' : line.length === 1 ? 'STRASSENBAHN' : 'BUS',
  );
  return spot(at, {
    id: Number(id),
    sourceSystemId: `de:morlen:${id}`,
    name,
    placeType: rail ? 'RAIL_STATION' : 'BUS_STOP',
    city: 'Morlen',
    mainMobilityType: kinds[0] ?? 'BUS',
    otherMobilityTypes: [...new Set(kinds)],
  });
};

const stationSpot = ({ id, kind, name, provider, address }: Station): Spot =>
  spot(address.at, {
    id: Number(id),
    name,
    placeType: kind,
    street: address.street,
    number: address.number,
    postcode: '37901',
    city: address.city,
    provider,
  });

const addressSpot = ({ street, number, city, at }: Address, index: number): Spot =>
  spot(at, {
    id: 100_000 + index,
    name: `${street} ${number}`,
    placeType: 'ADDRESS',
    street,
    number,
    postcode: '37901',
    city,
  });

let all: { spots: readonly Spot[]; addresses: readonly Spot[]; byId: Map<number, Spot> } | null =
  null;

/** Made when first asked for, then kept: the town does not change. */
function places() {
  if (all) return all;
  const town = morlen();
  const spots = [...town.stops.map(stopSpot), ...town.stations.map(stationSpot)];
  const addresses = town.addresses.map(addressSpot);
  const byId = new Map([...spots, ...addresses].map((one) => [one.place.id!, one]));
  return (all = { spots, addresses, byId });
}

const PUBLIC = ['BUS_STOP', 'RAIL_STATION', 'MOBILITAETSSTATION', 'POI', 'CHARGING_STATION'];

/** Places in a window or around a point, of the types asked for, and of the providers switched on. */
function area(call: Call): Place[] {
  const types = listOf(call, 'placeOrOtherMobilityTypes');
  const providers = listOf(call, 'provider');
  const inside = areaOf(call);
  return places()
    .spots.filter(({ at, place }) => {
      const asked = [place.placeType, ...(place.otherMobilityTypes ?? [])];
      const offered = PUBLIC.includes(place.placeType) || providers.includes(place.provider ?? '');
      return offered && asked.some((type) => types.includes(type)) && inside(at);
    })
    .map(({ place }) => place);
}

const INTENTS: Readonly<Record<string, readonly string[]>> = {
  STOPS: ['BUS_STOP', 'RAIL_STATION'],
  ADDRESS: ['ADDRESS'],
  SHARING: ['BIKE_SHARING_STATION', 'CAR_SHARING_STATION'],
  POI: ['POI'],
};

/** A text search as people type: parts of words in any order, the best match and the nearest first. */
function search(call: Call): { dtos: Place[]; totalCount: number } {
  const { query } = call;
  const words = simple(query.get('searchText') ?? '')
    .split(/[\s,]+/)
    .filter(Boolean);
  if (!words.length) return { dtos: [], totalCount: 0 };
  const wanted = listOf(call, 'placeTypes');
  const intent = INTENTS[query.get('searchIntent') ?? ''];
  const focus = query.get('focusLatitude')
    ? fromLngLat(Number(query.get('focusLongitude')), Number(query.get('focusLatitude')))
    : ([0, 0] as const);
  const { spots, addresses } = places();
  const found = [...spots, ...addresses]
    .filter(({ place, words: text }) => {
      const type = place.placeType;
      const fits = (!wanted.length || wanted.includes(type)) && (!intent || intent.includes(type));
      return fits && words.every((word) => text.includes(word));
    })
    .map(({ place, words: text, at }) => ({
      place,
      order: (text.startsWith(words[0]) ? 0 : 100_000) + distance(at, focus),
    }))
    .sort((a, b) => a.order - b.order);
  const offset = Number(query.get('offset') ?? 0);
  const most = Number(query.get('maxResults') ?? 10);
  return {
    dtos: found.slice(offset, offset + most).map(({ place }) => place),
    totalCount: found.length,
  };
}

function nearestAddress({ query }: Call): Place {
  const at = fromLngLat(Number(query.get('lng')), Number(query.get('lat')));
  if (at.some(Number.isNaN)) throw new Refusal(400);
  let [nearest, far] = [places().addresses[0], Infinity];
  for (const address of places().addresses) {
    const away = distance(address.at, at);
    if (away < far) [nearest, far] = [address, away];
  }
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
      const found = places().byId.get(Number(params['id']));
      if (!found) throw notFound();
      return found.place;
    },
  ],
];
