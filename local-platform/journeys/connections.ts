import { distance, type Point } from '../town/geometry.ts';
import { Grid } from '../town/ground/grid.ts';
import { morlen, type Call, type Line, type Stop, type Trip } from '../town/index.ts';

/** On board from one call of a trip to another one. */
export interface Leg {
  readonly trip: Trip;
  readonly on: number;
  readonly off: number;
}

export interface Wish {
  readonly from: Point;
  readonly to: Point;
  readonly lines: (line: Line) => boolean;
  readonly changes: number;
}

/** How a stop is reached: by a leg, or on foot where there is none. */
interface Reached {
  readonly stop: Stop;
  readonly time: number;
  readonly leg?: Leg;
  readonly before?: Reached;
}

const MINUTE = 60_000;
const METRES_A_MINUTE = 72;
const DETOUR = 1.25; // streets are not straight
const TO_CHANGE = 2 * MINUTE;
const LONGEST_WAIT = 60 * MINUTE;
const CELL = 450;

export const walkingTime = (from: Point, to: Point) =>
  ((distance(from, to) * DETOUR) / METRES_A_MINUTE) * MINUTE;

export const timeOf = ({ expected, planned }: Call) => (expected ?? planned).getTime();

let grid: Grid<Stop> | null = null;

function stopsNear(point: Point): Stop[] {
  if (!grid) {
    grid = new Grid(CELL);
    for (const stop of morlen().stops) grid.add(stop.at, stop);
  }
  return grid.near(point);
}

/** The fastest way by lines from a moment on; each round gets on once more. */
export function fastest(wish: Wish, start: number, now: Date): Leg[] | null {
  const best = new Map<Stop, number>();
  let goal: Reached | undefined;
  let goalTime = Infinity;
  const ends = new Set(stopsNear(wish.to));

  function reach(found: Reached): boolean {
    const { stop, time } = found;
    if (time >= Math.min(best.get(stop) ?? Infinity, goalTime)) return false;
    best.set(stop, time);
    const end = time + walkingTime(stop.at, wish.to);
    if (ends.has(stop) && found.before && end < goalTime) [goal, goalTime] = [found, end];
    return true;
  }

  let reached = stopsNear(wish.from)
    .map((stop): Reached => ({ stop, time: start + walkingTime(wish.from, stop.at) }))
    .filter(reach);
  for (let round = 0; round <= wish.changes && reached.length; round++) {
    const next = reached.flatMap((from) => ridesFrom(from, wish, now)).filter(reach);
    const onFoot = next.flatMap((before) =>
      stopsNear(before.stop.at)
        .filter((stop) => stop !== before.stop)
        .map((stop): Reached => {
          return { stop, time: before.time + walkingTime(before.stop.at, stop.at), before };
        }),
    );
    reached = [...next, ...onFoot.filter(reach)].map((one) => ({
      ...one,
      time: one.time + TO_CHANGE,
    }));
  }
  return goal ? legsTo(goal) : null;
}

/** All stops that the next trip of each direction leads to. */
function ridesFrom(before: Reached, { lines }: Wish, now: Date): Reached[] {
  const town = morlen();
  const directions = new Set<string>();
  return town
    .departures(before.stop, new Date(before.time), { most: 16 })
    .flatMap(({ tripId, line, destination, cancelled }) => {
      if (cancelled || !lines(line) || directions.has(line.name + destination)) return [];
      const trip = town.trip(tripId, now);
      const on = trip?.calls.findIndex(({ stop }) => stop === before.stop) ?? -1;
      if (!trip || on < 0) return [];
      const leaves = timeOf(trip.calls[on]);
      if (leaves < before.time || leaves > before.time + LONGEST_WAIT) return [];
      directions.add(line.name + destination);
      return trip.calls.slice(on + 1).map((call, n): Reached => {
        const leg = { trip, on, off: on + 1 + n };
        return { stop: call.stop, time: timeOf(call), leg, before };
      });
    });
}

function legsTo(goal: Reached): Leg[] {
  const legs: Leg[] = [];
  for (let one: Reached | undefined = goal; one; one = one.before) {
    if (one.leg) legs.unshift(one.leg);
  }
  return legs;
}
