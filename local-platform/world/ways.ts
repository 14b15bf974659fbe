import type { RouteInformation } from '../../src/app/backend/vehicles/free-floating-vehicle';
import type { Call } from '../server/http.ts';
import { lengthOf, type Point } from '../town/geometry.ts';
import { morlen } from '../town/index.ts';
import { createWalks } from '../town/walking.ts';
import { positionOf } from './area.ts';
import { position } from './spots.ts';

const METRES_A_SECOND = 1.25;

let walks: ReturnType<typeof createWalks> | null = null;

/** The way along the streets, or null where none leads there. */
export function wayBetween(from: Point, to: Point): Point[] | null {
  walks ??= createWalks(morlen().roads);
  return walks(from, to);
}

export const geometryOf = (way: readonly Point[]) =>
  way.map(position).map(({ latitude: lat, longitude: lon }) => ({ lat, lon }));

/** The way on foot from where the passenger is, if the request says so. */
export function wayTo(call: Call, at: Point): RouteInformation | null {
  const from = positionOf(call, 'userPositionLat', 'userPositionLon');
  const way = from && wayBetween(from, at);
  if (!way) return null;
  const metres = lengthOf(way);
  return {
    lengthInM: Math.round(metres),
    durationInS: Math.round(metres / METRES_A_SECOND),
    routeGeometry: geometryOf(way),
  };
}
