import type { Place } from '../../src/app/backend/places/place';
import { invalid, type Call } from '../server/http.ts';
import { distance, type Point } from '../town/geometry.ts';
import { fromLngLat } from '../town/index.ts';

/** A number of the query. Nonsense in its place is refused, and so is its absence without `usual`. */
export function numberOf({ query }: Call, key: string, usual?: number): number {
  const text = query.get(key)?.trim();
  const value = text ? Number(text) : usual;
  if (value === undefined || !Number.isFinite(value)) throw invalid(`"${key}" must be a number`);
  return value;
}

/** The page of a list that the query asks for. */
export function pageOf<T>(call: Call, list: readonly T[], usual?: number): T[] {
  const offset = numberOf(call, 'offset', 0);
  return list.slice(offset, offset + numberOf(call, 'maxResults', usual));
}

/** A position of the query, or null where none was sent. */
export function positionOf(call: Call, latitude: string, longitude: string): Point | null {
  if (!call.query.has(latitude) && !call.query.has(longitude)) return null;
  return fromLngLat(numberOf(call, longitude), numberOf(call, latitude));
}

/** Which points a search asks for: those in a map window, or those around a position. */
export function areaOf(call: Call): (point: Point) => boolean {
  const corners = call.query.get('locationWindow')?.split(',');
  if (corners) {
    const [north, west, south, east] = corners.map((text) => Number(text || NaN));
    if (corners.length !== 4 || ![north, west, south, east].every(Number.isFinite)) {
      throw invalid('"locationWindow" must be north,west,south,east');
    }
    const [left, top] = fromLngLat(west, north);
    const [right, bottom] = fromLngLat(east, south);
    return ([x, y]) => x >= left && x <= right && y >= bottom && y <= top;
  }
  const middle = fromLngLat(numberOf(call, 'longitude'), numberOf(call, 'latitude'));
  const radius = numberOf(call, 'radius') * 1_000;
  return (point) => distance(point, middle) <= radius;
}

export const listOf = ({ query }: Call, key: string): string[] =>
  (query.get(key) ?? '').split(',').filter(Boolean);

/** Kinds of places that belong to nobody's offer, and so to no provider that could be left out. */
const PUBLIC = ['BUS_STOP', 'RAIL_STATION', 'MOBILITAETSSTATION', 'POI', 'CHARGING_STATION'];

export const offeredBy = ({ placeType, provider }: Place, providers: readonly string[]) =>
  placeType === 'ADDRESS' || PUBLIC.includes(placeType) || providers.includes(provider ?? '');
