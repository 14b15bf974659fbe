import type { Call } from '../server/http.ts';
import { distance, type Point } from '../town/geometry.ts';
import { fromLngLat } from '../town/index.ts';

/** Which points a search asks for: those in a map window, or those around a position. */
export function areaOf({ query }: Call): (point: Point) => boolean {
  const corners = query.get('locationWindow')?.split(',').map(Number);
  if (corners?.length === 4) {
    const [north, west, south, east] = corners;
    const [left, top] = fromLngLat(west, north);
    const [right, bottom] = fromLngLat(east, south);
    return ([x, y]) => x >= left && x <= right && y >= bottom && y <= top;
  }
  const number = (key: string) => Number(query.get(key));
  const middle = fromLngLat(number('longitude'), number('latitude'));
  return (point) => distance(point, middle) <= number('radius') * 1_000;
}

export const listOf = ({ query }: Call, key: string): string[] =>
  (query.get(key) ?? '').split(',').filter(Boolean);
