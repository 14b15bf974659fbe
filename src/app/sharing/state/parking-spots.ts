import type { ZoneFeature, ZoneInformation } from '../../backend/vehicles/zone-information';
import type { MapService, Position } from '../../core/position/map.service';

/** Whether a ride can end there on a marked spot only. */
export const needsSpot = (zones: ZoneInformation | null, at: Position): boolean =>
  !!zones?.mandatoryParkingZone?.some((zone) => contains(zone, at));

export function nearestSpot(
  { parkingSpotZone }: ZoneInformation,
  from: Position,
  map: MapService,
): Position | null {
  const [nearest] = (parkingSpotZone ?? [])
    .map((zone) => middleOf(zone))
    .map((spot) => ({ spot, distance: map.distanceBetween(from, spot) }))
    .sort((one, other) => one.distance - other.distance);
  return nearest?.spot ?? null;
}

/** A line to the east crosses the edges of what it begins in an odd number of times, holes included. */
function contains({ geometry }: ZoneFeature, { lat, lng }: Position): boolean {
  const crossed = geometry.coordinates.flatMap((ring) =>
    ring.slice(1).filter(([x, y], index) => {
      const [fromX, fromY] = ring[index];
      return y > lat !== fromY > lat && lng < x + ((fromX - x) * (lat - y)) / (fromY - y);
    }),
  );
  return crossed.length % 2 === 1;
}

function middleOf({ geometry }: ZoneFeature): Position {
  const corners = geometry.coordinates[0].slice(1); // the first one is the last one, too
  const mean = (axis: 0 | 1) =>
    corners.reduce((sum, corner) => sum + corner[axis], 0) / corners.length;
  return { lat: mean(1), lng: mean(0) };
}
