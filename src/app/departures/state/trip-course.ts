import type { LineData, LinePrediction } from '../../backend/places/line-data';
import { calculateDelay } from '../../core/time/delay';
import type { NextDeparture } from './next-departures';

export interface CourseStop {
  readonly stopID: string;
  readonly name: string;
  readonly city: string;
  readonly lineName: string;
  readonly plannedTime: number;
  /** Whole minutes; none where only the timetable is known. */
  readonly delay: number | null;
  /** Where the vehicle is: it has passed the stop, is between it and the next one, or is yet to come. */
  readonly state: 'past' | 'current' | 'future';
  /** Where the passenger gets on; none where the course doesn't call at his stop. */
  readonly isHere: boolean;
  readonly isBefore: boolean;
  /** A ticket to it can be bought. */
  readonly selectable: boolean;
}

export type Boarding = Pick<
  NextDeparture,
  'sourceSystemId' | 'plannedTime' | 'actualTime' | 'isRealTime' | 'cancelled'
>;

const HALF_A_MINUTE = 30_000;
const AROUND = 20 * HALF_A_MINUTE;

/** The stops of a trip as they look from the stop where somebody wants to get on, at this moment. */
export function tripCourse(
  { linePredictions, bookable }: LineData,
  boarding: Boarding,
  now: number,
): readonly CourseStop[] {
  const stops = linePredictions ?? [];
  const here = boardedAt(stops, boarding);
  const delays = delaysOf(stops, stops[here], boarding);
  const times = stops.map(({ plannedTime }, n) => plannedTime + (delays[n] ?? 0));
  const isSold = bookable !== false && !boarding.cancelled && here >= 0;

  return stops.map((stop, n) => {
    const state = times[n] > now ? 'future' : (times[n + 1] ?? 0) > now ? 'current' : 'past';
    return {
      stopID: stop.stopID,
      name: stop.stopPointName,
      city: stop.stopPointCity ?? '',
      lineName: stop.lineName,
      plannedTime: stop.plannedTime,
      delay: delays[n] === null ? null : calculateDelay(times[n], stop.plannedTime),
      state,
      isHere: n === here,
      isBefore: n < here,
      selectable:
        isSold && n > here && state === 'future' && stop.stopID !== boarding.sourceSystemId,
    };
  });
}

/**
 * Another round of the same trip calls at the stop, too, but not within ten minutes. The time tells only
 * where no id does: the stop before may be left in the same minute.
 */
function boardedAt(
  stops: readonly LinePrediction[],
  { sourceSystemId, plannedTime: boarded }: Boarding,
): number {
  const here = stops.findIndex(
    ({ stopID, plannedTime }) =>
      stopID === sourceSystemId && Math.abs(plannedTime - boarded) < AROUND,
  );
  return here >= 0 ? here : stops.findIndex(({ plannedTime }) => plannedTime === boarded);
}

/**
 * Milliseconds. The departure is asked for every minute, the course once: where the two differ, all
 * stops take the departure's delay. Seconds are no difference: the course also knows where it catches up.
 */
function delaysOf(
  stops: readonly LinePrediction[],
  here: LinePrediction | undefined,
  { plannedTime, actualTime, isRealTime }: Boarding,
): readonly (number | null)[] {
  const delay = actualTime - plannedTime;
  const known = here?.actualTime ? here.actualTime - here.plannedTime : null;
  const isNews = known === null || Math.abs(known - delay) >= HALF_A_MINUTE;
  if (here && isRealTime && isNews) return stops.map(() => delay);
  return stops.map((stop) => (stop.actualTime ? stop.actualTime - stop.plannedTime : null));
}
