import type { RouteInformation } from '../../src/app/backend/vehicles/free-floating-vehicle';
import type { Call } from '../server/http.ts';
import { distance, lengthOf, simplify, type Point } from '../town/geometry.ts';
import type { Road } from '../town/ground/main-roads.ts';
import { morlen } from '../town/index.ts';
import { createPathFinder, type StreetPaths } from '../town/path-finder.ts';
import { positionOf } from './area.ts';
import { position } from './spots.ts';

export const WALKING_SPEED = 1.25;

/** Caches the paths from a place, because the same doors and stops are requested again and again. */
function createPathCache(allows: (type: string) => boolean): (from: Point) => StreetPaths {
  let findPaths: ReturnType<typeof createPathFinder> | null = null;
  const cache = new Map<string, StreetPaths>();
  return (point) => {
    findPaths ??= createPathFinder(
      [...morlen().roads, ...underpasses()].filter((road) => allows(road.class)),
    );
    const key = String(point);
    const found = cache.get(key) ?? findPaths(point);
    cache.delete(key);
    cache.set(key, found); // the most recently used paths are the last ones
    if (cache.size > CACHE_SIZE) cache.delete(cache.keys().next().value!);
    return found;
  };
}
const CACHE_SIZE = 120;
const AT_THE_STATION = 250; // metres

/** Returns the underpasses from the stops at a station to its trains, where no street leads. */
function underpasses(): Pick<Road, 'class' | 'line' | 'name'>[] {
  const { stops } = morlen();
  return stops
    .filter(({ rail }) => rail)
    .flatMap(({ at }) =>
      stops
        .filter((one) => !one.rail && distance(one.at, at) < AT_THE_STATION)
        .map((one) => ({ class: 'alley' as const, name: 'Unterführung', line: [one.at, at] })),
    );
}

/** For pedestrians and bikes. Cars must stay on the roads. */
export const pathsFrom = createPathCache(() => true);
export const carPathsFrom = createPathCache((type) => type !== 'track' && type !== 'alley');

/** Whether streets lead to a place. There are none in other regions. */
export const isInRegion = (at: Point): boolean => pathsFrom(at).pathTo(at) !== null;

/** Returns the path along the streets, or null if there is none. */
export const pathBetween = (from: Point, to: Point): Point[] | null => pathsFrom(from).pathTo(to);

/** Metres. Smaller differences are invisible on a map. */
const TOLERANCE = 1.5;

export const geometryOf = (path: readonly Point[]) =>
  simplify(path, TOLERANCE)
    .map(position)
    .map(({ latitude: lat, longitude: lon }) => ({ lat, lon }));

/** Returns the route on foot from the passenger's position, or null if the request doesn't contain one. */
export function walkingRoute(call: Call, at: Point): RouteInformation | null {
  const from = positionOf(call, 'userPositionLat', 'userPositionLon');
  const path = from && pathBetween(from, at);
  if (!path) return null;
  const metres = lengthOf(path);
  return {
    lengthInM: metres,
    durationInS: metres / WALKING_SPEED,
    routeGeometry: geometryOf(path),
  };
}
