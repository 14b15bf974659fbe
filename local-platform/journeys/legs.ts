import type {
  JourneyPrediction,
  JourneySegment,
  ModalType,
} from '../../src/app/backend/journeys/journey';
import type { LocationDTO } from '../../src/app/backend/journeys/location-dto';
import { localText } from '../state/local-time.ts';
import { distance, lengthOf, piece, type Point } from '../town/geometry.ts';
import type { Call, Stop } from '../town/index.ts';
import { MOBILITY_TYPES, position, sourceSystemId } from '../world/spots.ts';
import { geometryOf, wayBetween } from '../world/ways.ts';
import { timeOf, walkingTime, type Leg } from './connections.ts';

const MINUTE = 60_000;
const RIDE_A_MINUTE = 230;
const TYPE = 'de.velkor.corvane.common.dto.Journey';

export interface Place {
  readonly at: Point;
  readonly location: LocationDTO;
}

export const locationOf = (stop: Stop, indicator?: string): LocationDTO => {
  const { latitude: lat, longitude: lon } = position(stop.at);
  const type = stop.rail ? 'RAIL_STATION' : 'BUS_STOP';
  const { id, name, city } = stop;
  return {
    id: Number(id),
    sourceSystemId: sourceSystemId(stop),
    name,
    city,
    lat,
    lon,
    type,
    indicator,
  };
};

/** The time at a place as both an arrival and a departure: readers take the one they need. */
function prediction(location: LocationDTO, planned: number, expected?: number): JourneyPrediction {
  const texts = [planned, expected].map((time) => time && localText(new Date(time)));
  const [planText, expectedText] = texts as (string | undefined)[];
  return {
    location,
    scheduledDepartureTime: planned,
    scheduledArrivalTime: planned,
    scheduledDepartureLocalDateTime: planText,
    scheduledArrivalLocalDateTime: planText,
    ...(expected && {
      estimatedDepartureTime: expected,
      estimatedArrivalTime: expected,
      estimatedDepartureLocalDateTime: expectedText,
      estimatedArrivalLocalDateTime: expectedText,
    }),
  };
}

/** On foot or on a bike, from one moment on. */
export function ownWay(
  from: Place,
  to: Place,
  begins: number,
  modalType: ModalType,
): JourneySegment {
  const way = wayBetween(from.at, to.at) ?? [from.at, to.at];
  const isWalk = modalType === 'INDIVIDUAL';
  const takes = isWalk
    ? walkingTime(from.at, to.at)
    : (distance(from.at, to.at) / RIDE_A_MINUTE) * 1.25 * MINUTE;
  return {
    type: `${TYPE}IndividualSegmentDTO`,
    modalType,
    lengthInM: Math.round(lengthOf(way)),
    durationInS: Math.round(takes / 1_000),
    routeGeometry: geometryOf(way),
    startPrediction: prediction(from.location, begins),
    endPrediction: prediction(to.location, begins + takes),
  };
}

export function ride({ trip, on, off }: Leg): JourneySegment {
  const { line, calls, destination: destinationName } = trip;
  const metres = (stop: Stop) => line.calls.find((call) => call.stop === stop)!.metres;
  const way = piece(line.path, metres(calls[on].stop), metres(calls[off].stop));
  const at = (call: Call, n: number) => ({
    ...prediction(
      locationOf(call.stop, call.track),
      call.planned.getTime(),
      call.expected?.getTime(),
    ),
    visitNumber: n + 1,
  });
  return {
    type: `${TYPE}PublicTransportSegmentDTO`,
    modalType: MOBILITY_TYPES[line.kind] as ModalType,
    provider: 'WENDRA',
    tripId: trip.id,
    lineId: line.name,
    lineName: line.name,
    destinationName,
    lengthInM: Math.round(lengthOf(way)),
    durationInS: Math.round((timeOf(calls[off]) - timeOf(calls[on])) / 1_000),
    routeGeometry: geometryOf(way),
    startPrediction: at(calls[on], on),
    endPrediction: at(calls[off], off),
  };
}

export const endOf = ({ endPrediction }: JourneySegment) =>
  endPrediction!.estimatedArrivalTime ?? endPrediction!.scheduledArrivalTime!;
export const startOf = ({ startPrediction }: JourneySegment) =>
  startPrediction!.estimatedDepartureTime ?? startPrediction!.scheduledDepartureTime!;
