import type { ZoneFeature, ZoneInformation } from '../../src/app/backend/vehicles/zone-information';
import { notFound, type Call, type Route } from '../server/http.ts';
import { distance, type Point, type Polygon } from '../town/geometry.ts';
import { morlen, toLngLat } from '../town/index.ts';
import { FLEETS } from '../town/sharing.ts';

const zone = (shape: Polygon, color?: string): ZoneFeature => ({
  type: 'Feature',
  geometry: { type: 'Polygon', coordinates: [[...shape, shape[0]].map(toLngLat)] },
  properties: { ...(color && { color }) },
});

const circle = ([x, y]: Point, radius: number): Point[] =>
  Array.from({ length: 16 }, (_, n) => {
    const angle = (n * Math.PI) / 8;
    return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
  });

/** The town as far as one of its rings. */
const townUpTo = (radius: number): Point[] =>
  Array.from({ length: 72 }, (_, n) => morlen().spot((n * Math.PI) / 36, radius));

/** Where a provider's vehicles may be ridden and left; none for one whose vehicles have stations. */
function zones({ params }: Call): ZoneInformation {
  const provider = params['provider'].toUpperCase();
  const fleet = FLEETS.findIndex((one) => one[1] === provider);
  if (fleet < 0) throw notFound();
  const { land, stops } = morlen();
  const small = provider === 'TIER' || provider === 'VOI';
  const radius = small ? 2_000 : 3_300;
  const quiet = land.filter(
    ({ use, shape }) =>
      ['park', 'cemetery'].includes(use) && distance(shape[0], [0, 0]) < radius * 0.8,
  );
  const square = land.filter(({ use }) => use === 'square');
  const corners = stops.filter(({ at, rail }) => !rail && distance(at, [0, 0]) < radius * 0.8);
  return {
    operationsZone: [zone(townUpTo(radius))],
    noParkingZone: quiet.map(({ shape }) => zone(shape)),
    parkingSpotZone: corners.map(({ at: [x, y] }) => zone(circle([x + 25, y + 25], 14))),
    mandatoryParkingZone: small ? [zone(townUpTo(430))] : [],
    slowZone: small ? square.map(({ shape }) => zone(shape)) : [],
    customZone: [],
  };
}

export const zoneRoutes: readonly Route[] = [
  ['GET', '/corvane/rest/freefloating/v2/zone/:provider', zones],
];
