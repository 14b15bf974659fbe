import type { Journey, JourneySegment } from '../../src/app/backend/journeys/journey';
import { toLocalDateTime } from '../state/local-time.ts';
import type { Search } from './search.ts';

export function journey(
  { from, to }: Search,
  segments: readonly JourneySegment[],
  details: Journey,
): Journey {
  const legs = segments.filter(({ startPrediction }) => startPrediction);
  const departureTime = legs[0].startPrediction!.scheduledDepartureTime!;
  return {
    startPlace: from.location,
    targetPlace: to.location,
    departureTime,
    arrivalTime: legs.at(-1)!.endPrediction!.scheduledArrivalTime,
    departureLocalDateTime: toLocalDateTime(new Date(departureTime)),
    distanceInM: legs.reduce((sum, { lengthInM }) => sum + lengthInM!, 0),
    segments,
    modalTypes: [...new Set(legs.map(({ modalType }) => modalType!))],
    ...details,
  };
}
