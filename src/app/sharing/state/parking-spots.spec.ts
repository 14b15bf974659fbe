import type { ZoneFeature } from '../../backend/vehicles/zone-information';
import { MapService } from '../../core/position/map.service';
import { nearestSpot, needsSpot } from './parking-spots';

type Ring = [number, number][];

const square = (lng: number, lat: number, size: number): Ring => [
  [lng, lat],
  [lng + size, lat],
  [lng + size, lat + size],
  [lng, lat + size],
  [lng, lat],
];
const zone = (...coordinates: Ring[]): ZoneFeature => ({
  type: 'Feature',
  geometry: { type: 'Polygon', coordinates },
  properties: {},
});

describe('parking spots', () => {
  it.each([
    ['within the zone', 1, 1, true],
    ['in a hole of it', 5, 5, false],
    ['east of the hole', 8, 5, true],
    ['west of all', -1, 5, false],
    ['in the second zone', 21, 1, true],
    ['between them', 15, 1, false],
  ])('are needed %s: %d, %d', (_, lng, lat, isNeeded) => {
    const mandatoryParkingZone = [zone(square(0, 0, 10), square(4, 4, 2)), zone(square(20, 0, 10))];
    expect(needsSpot({ mandatoryParkingZone }, { lat, lng })).toBe(isNeeded);
  });

  it('are compared by their middles, in metres', () => {
    const from = { lat: 51.6, lng: 10.9 };
    // A degree of longitude is shorter here.
    const [east, north] = [
      zone(square(10.9135, 51.5995, 0.001)),
      zone(square(10.8995, 51.61, 0.001)),
    ];
    const nearest = nearestSpot({ parkingSpotZone: [north, east] }, from, new MapService());
    expect(nearest!.lat).toBeCloseTo(51.6);
    expect(nearest!.lng).toBeCloseTo(10.914);
    expect(nearestSpot({ parkingSpotZone: null }, from, new MapService())).toBeNull();
  });
});
