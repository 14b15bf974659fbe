import type { ZoneFeature, ZoneInformation } from '../../src/app/backend/vehicles/zone-information';
import { notFound, type Call, type Route } from '../server/http.ts';
import type { Polygon } from '../town/geometry.ts';
import { morlen, toLngLat } from '../town/index.ts';

const zone = (shape: Polygon): ZoneFeature => ({
  type: 'Feature',
  geometry: { type: 'Polygon', coordinates: [[...shape, shape[0]].map(toLngLat)] },
  properties: {},
});

/** Where a provider's vehicles may be ridden and left; none for one whose vehicles have stations. */
function zones({ params }: Call): ZoneInformation {
  const provider = params['provider'].toUpperCase();
  const found = morlen().zones.providers.find((one) => one.provider.toUpperCase() === provider);
  if (!found) throw notFound();
  return {
    operationsZone: found.business.map(zone),
    noParkingZone: found.noParking.map(zone),
    parkingSpotZone: found.parkingSpots.map(zone),
    mandatoryParkingZone: found.spotsOnly.map(zone),
    slowZone: found.slow.map(zone),
    customZone: [],
  };
}

export const zoneRoutes: readonly Route[] = [
  ['GET', '/corvane/rest/freefloating/v2/zone/:provider', zones],
];
