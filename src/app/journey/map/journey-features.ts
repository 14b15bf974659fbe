import type { Feature, Position as LngLat } from 'geojson';

import type { Journey, JourneyPrediction, JourneySegment } from '../../backend/journeys/journey';
import { TYPE_COLORS } from '../../core/formats/type-colors';
import { finishMarker, modalTypeMarker } from '../../map/markers/marker-images';
import { isWalk, legsOf } from '../state/legs';

/** A map, not an object: names from outside are looked up here, and one may be "constructor". */
const COLORS: ReadonlyMap<string, string> = new Map(Object.entries(TYPE_COLORS));

/** A leg that can be drawn: both its ends are somewhere. */
export interface Course {
  readonly leg: JourneySegment;
  readonly start: LngLat;
  readonly end: LngLat;
}

const lngLat = ({ lat, lon }: { lat: number; lon: number }): LngLat => [lon, lat];

const locate = (stop?: JourneyPrediction | null) => stop?.location && lngLat(stop.location);

export const coursesOf = (journey: Journey): readonly Course[] =>
  legsOf(journey).flatMap((leg) => {
    const [start, end] = [locate(leg.startPrediction), locate(leg.endPrediction)];
    return start && end ? [{ leg, start, end }] : [];
  });

/** Its ways in the colours of their means of transport, walks dashed. */
export const wayFeatures = (courses: readonly Course[]): Feature[] =>
  courses.map(({ leg: { modalType, routeGeometry }, start, end }) => ({
    type: 'Feature',
    geometry: {
      type: 'LineString',
      coordinates: [start, ...(routeGeometry ?? []).map(lngLat), end],
    },
    properties: { modalType, color: COLORS.get(modalType ?? '') ?? TYPE_COLORS['UNKNOWN'] },
  }));

/** Where each leg begins, and a flag at the end; `index` is that of the leg, or their number. */
export function stopFeatures(courses: readonly Course[]): Feature[] {
  const last = courses.at(-1);
  if (!last) return [];
  const hasOnDemand = courses.some(({ leg }) => leg.modalType === 'ON_DEMAND');
  return [
    ...courses.map(({ leg, start }, index) => {
      // Where one changes, the next ride matters more than the walk to it.
      const rank = isWalk(leg) ? 0 : 1;
      return stop(start, modalTypeMarker(leg.modalType ?? ''), { index, rank });
    }),
    stop(last.end, finishMarker(hasOnDemand), { index: courses.length, rank: 2 }),
  ];
}

const stop = (coordinates: LngLat, marker: string, properties: object): Feature => ({
  type: 'Feature',
  geometry: { type: 'Point', coordinates },
  properties: { icon: `big:${marker}`, ...properties },
});
