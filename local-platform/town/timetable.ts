import type { Line, LineKind, Network, Stop } from './network.ts';

export interface Departure {
  readonly tripId: string;
  readonly line: Line;
  readonly destination: string;
  readonly planned: Date;
  /** Absent where nobody knows better than the timetable. */
  readonly expected?: Date;
  readonly cancelled: boolean;
  readonly track: string;
  /** Another one than usual. */
  readonly trackChanged: boolean;
}

export interface Call {
  readonly stop: Stop;
  readonly planned: Date;
  readonly expected?: Date;
}

const MINUTE = 60_000;
const DAY = 1_440;
const METRES_A_MINUTE: Readonly<Record<LineKind, number>> = {
  TRAM: 330,
  BUS: 360,
  SUBURBAN: 900,
  TRAIN: 1_300,
};
const STANDS = 0.35; // minutes at each stop
const LIVE_AHEAD = 90;
const MOST_DELAY = 9;

/** Minutes since midnight and the pause between two trips from then on; the night has none. */
type Service = readonly (readonly [from: number, pause: number])[];
const WEEKDAY: Service = [
  [290, 20],
  [360, 10],
  [1_140, 15],
  [1_260, 30],
  [1_455, 0],
];
const SUNDAY: Service = [
  [410, 30],
  [600, 15],
  [1_200, 30],
  [1_455, 0],
];
const SLOWER: Readonly<Record<LineKind, number>> = { TRAM: 1, BUS: 1.5, SUBURBAN: 3, TRAIN: 6 };

/** A number from 0 to 1 that belongs to these parts, today and at every start. */
function chance(...parts: (string | number)[]): number {
  let hash = 2_166_136_261;
  for (const sign of parts.join('/')) hash = Math.imul(hash ^ sign.charCodeAt(0), 16_777_619);
  hash = Math.imul(hash ^ (hash >>> 15), 2_246_822_519);
  return ((hash ^ (hash >>> 13)) >>> 0) / 4_294_967_296;
}

const starts = new Map<string, readonly number[]>();

/** When the trips of a line begin, in minutes after midnight of their service day. */
function startsOf({ name, kind }: Line, backwards: boolean, sunday: boolean): readonly number[] {
  const key = `${name}/${backwards}/${sunday}`;
  const known = starts.get(key);
  if (known) return known;
  const times: number[] = [];
  const service = sunday ? SUNDAY : WEEKDAY;
  const slower = SLOWER[kind] * (kind === 'BUS' && Number(name) > 30 ? 3 : 1);
  let time = service[0][0] + Math.floor(chance(name, String(backwards)) * 10);
  for (let n = 0; n < service.length - 1; n++) {
    const [, pause] = service[n];
    for (; time < service[n + 1][0]; time += pause * slower) times.push(time);
  }
  starts.set(key, times);
  return times;
}

const midnight = (time: Date, days = 0) =>
  new Date(time.getFullYear(), time.getMonth(), time.getDate() + days);
const dayName = (day: Date) => `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`;

interface Trip {
  readonly id: string;
  readonly line: Line;
  readonly backwards: boolean;
  readonly begins: Date;
  readonly delay: number;
  readonly live: boolean;
  readonly cancelled: boolean;
}

function tripOf(line: Line, backwards: boolean, day: Date, index: number, start: number): Trip {
  const id = [line.name.replace(' ', ''), backwards ? 'B' : 'A', dayName(day), index].join('_');
  const luck = chance(id);
  const delay =
    luck < 0.6 ? 0 : luck < 0.64 ? -1 : luck < 0.97 ? 1 + Math.floor(chance(id, 'd') * 5) : 8;
  return {
    id,
    line,
    backwards,
    begins: new Date(day.getTime() + start * MINUTE),
    delay,
    live: chance(id, 'live') > (line.kind === 'BUS' && Number(line.name) > 30 ? 0.4 : 0.06),
    cancelled: chance(id, 'off') < 0.02,
  };
}

/** Minutes from a trip's start to each of its calls, in the order in which it makes them. */
function offsets(line: Line, backwards: boolean): { stop: Stop; minutes: number }[] {
  const total = line.calls.at(-1)!.metres;
  const calls = backwards ? [...line.calls].reverse() : line.calls;
  return calls.map(({ stop, metres }, n) => {
    const driven = backwards ? total - metres : metres;
    return { stop, minutes: Math.round(driven / METRES_A_MINUTE[line.kind] + n * STANDS) };
  });
}

function trackOf(stop: Stop, trip: Trip): { track: string; trackChanged: boolean } {
  const lines = [...stop.lines].sort();
  const usual = 1 + ((lines.indexOf(trip.line.name) * 2 + (trip.backwards ? 1 : 0)) % 8);
  const trackChanged = stop.rail && chance(trip.id, 'track') < 0.06;
  return { track: String(trackChanged ? (usual % 8) + 1 : usual), trackChanged };
}

const minutesAfter = (time: Date, minutes: number) => new Date(time.getTime() + minutes * MINUTE);

/** What leaves a stop from now on, by the time at which it really leaves. */
export function departures({ lines }: Network, stop: Stop, now: Date, most: number): Departure[] {
  const found: Departure[] = [];
  for (const line of lines.filter(({ name }) => stop.lines.has(name))) {
    for (const backwards of [false, true]) {
      const calls = offsets(line, backwards);
      const call = calls.find((one) => one.stop === stop);
      if (!call || call === calls.at(-1)) continue; // it ends here
      let left = most;
      // Yesterday's last trips run after midnight; tomorrow's first ones close the night.
      for (const days of [-1, 0, 1]) {
        const day = midnight(now, days);
        const earliest = (now.getTime() - day.getTime()) / MINUTE - MOST_DELAY - call.minutes;
        startsOf(line, backwards, day.getDay() === 0).forEach((start, index) => {
          if (left <= 0 || start < earliest || start > earliest + DAY) return;
          const trip = tripOf(line, backwards, day, index, start);
          const planned = minutesAfter(trip.begins, call.minutes);
          const expected = minutesAfter(planned, trip.delay);
          if (expected.getTime() < runningMinute(now)) return;
          found.push({
            tripId: trip.id,
            line,
            destination: calls.at(-1)!.stop.name,
            planned,
            ...(isKnown(trip, expected, now) && { expected }),
            cancelled: trip.cancelled,
            ...trackOf(stop, trip),
          });
          left--;
        });
      }
    }
  }
  const leaves = ({ planned, expected }: Departure) => (expected ?? planned).getTime();
  return found.sort((a, b) => leaves(a) - leaves(b)).slice(0, most);
}

/** Of trips that run soon one knows more than the timetable. */
const isKnown = ({ live, cancelled }: Trip, expected: Date, now: Date) =>
  live && !cancelled && expected.getTime() - now.getTime() < LIVE_AHEAD * MINUTE;

/** Whoever leaves within the running minute has not left yet. */
const runningMinute = (now: Date) => Math.floor(now.getTime() / MINUTE) * MINUTE;

/** The course of a trip, or null when there is none with this id. */
export function courseOf(
  { lines }: Network,
  tripId: string,
  now: Date,
): { line: Line; calls: Call[] } | null {
  const [name, direction, date, index] = tripId.split('_');
  const line = lines.find((one) => one.name.replace(' ', '') === name);
  const [year, month, dayOfMonth] = (date ?? '').split('-').map(Number);
  const day = new Date(year, month - 1, dayOfMonth);
  const backwards = direction === 'B';
  const start = line && startsOf(line, backwards, day.getDay() === 0)[Number(index)];
  if (!line || start === undefined || Number.isNaN(day.getTime())) return null;
  const trip = tripOf(line, backwards, day, Number(index), start);
  const calls = offsets(line, backwards).map(({ stop, minutes }) => {
    const planned = minutesAfter(trip.begins, minutes);
    const expected = minutesAfter(planned, trip.delay);
    return { stop, planned, ...(isKnown(trip, expected, now) && { expected }) };
  });
  return { line, calls };
}
