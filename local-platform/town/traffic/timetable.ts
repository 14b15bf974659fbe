// Who leaves when, and where everybody is: all of it follows from the line, the day and the time.
import { along, type Point } from '../geometry.ts';
import { platformOf, type Line, type Network, type Stop } from './network.ts';

export interface Call {
  readonly stop: Stop;
  readonly planned: Date;
  /** Absent where nobody knows better than the timetable. */
  readonly expected?: Date;
  /** The platform or track. */
  readonly track: string;
  /** Another one than usual. */
  readonly trackChanged: boolean;
}

export interface Departure extends Call {
  readonly tripId: string;
  readonly line: Line;
  readonly destination: string;
  readonly cancelled: boolean;
}

export interface Trip {
  readonly id: string;
  readonly line: Line;
  readonly destination: string;
  readonly cancelled: boolean;
  readonly calls: readonly Call[];
}

export interface LineVehicle {
  readonly tripId: string;
  readonly line: Line;
  readonly destination: string;
  readonly at: Point;
  /** Where it is driving, in degrees clockwise from the north. */
  readonly heading: number;
  /** Minutes behind its timetable; below 0 it is early. */
  readonly delay: number;
}

export interface Timetable {
  /** What leaves a stop from now on, by the time at which it really leaves. */
  departures(stop: Stop, now: Date, options?: { most?: number }): Departure[];
  /** The course of a trip, or null when there is none with this id. */
  trip(id: string, now: Date): Trip | null;
  /** Everything that is on the road or the rails. */
  vehiclesOfLines(now: Date): LineVehicle[];
}

const MINUTE = 60_000;
/** Buses from the villages run faster and less often than those in the town. */
type Pace = Line['kind'] | 'REGIONAL';
const paceOf = ({ kind, regional }: Line): Pace => (regional ? 'REGIONAL' : kind);
const METRES_A_MINUTE: Readonly<Record<Pace, number>> = {
  TRAM: 380,
  BUS: 370,
  REGIONAL: 620,
  SUBURBAN: 1_150,
  TRAIN: 1_600,
};
const STANDS = 0.35; // minutes at each stop
/** Live times are known so many minutes ahead. */
const LIVE_AHEAD = 90;
const MOST_EARLY = 1;
const MOST_LATE = 12;

/** "6:00 every 10": from then on a trip every ten minutes, until the next entry or the end. */
const WEEKDAY: Readonly<Record<Pace, string>> = {
  TRAM: '4:50 every 20, 6:00 every 10, 19:00 every 15, 21:30 every 30, 24:30 end',
  BUS: '5:00 every 30, 6:00 every 15, 19:30 every 30, 24:00 end',
  REGIONAL:
    '5:10 every 60, 6:10 every 30, 9:00 every 60, 13:00 every 30, 19:00 every 60, 22:30 end',
  SUBURBAN: '4:35 every 60, 5:35 every 30, 20:30 every 60, 24:00 end',
  TRAIN: '5:05 every 60, 23:30 end',
};
const SUNDAY: Readonly<Record<Pace, string>> = {
  TRAM: '6:50 every 30, 10:00 every 15, 20:00 every 30, 24:30 end',
  BUS: '7:30 every 60, 10:00 every 30, 19:30 every 60, 23:30 end',
  REGIONAL: '8:00 every 120, 20:30 end',
  SUBURBAN: '6:00 every 60, 24:00 end',
  TRAIN: '6:05 every 120, 22:30 end',
};
/** Of a hundred trips, so many tell where they are. */
const LIVE: Readonly<Record<Pace, number>> = {
  TRAM: 95,
  BUS: 92,
  REGIONAL: 62,
  SUBURBAN: 97,
  TRAIN: 97,
};

/** A number from 0 to 1 that belongs to this text, today and at every start. */
function chance(text: string): number {
  let hash = 2_166_136_261;
  for (let n = 0; n < text.length; n++) hash = Math.imul(hash ^ text.charCodeAt(n), 16_777_619);
  hash = Math.imul(hash ^ (hash >>> 15), 2_246_822_519);
  hash = Math.imul(hash ^ (hash >>> 13), 3_266_489_917);
  return ((hash ^ (hash >>> 16)) >>> 0) / 4_294_967_296;
}

const idOf = ({ name }: Line) => name.replace(' ', '');

/** One direction of a line: its calls, and when its trips begin. */
interface Course {
  readonly line: Line;
  readonly backwards: boolean;
  readonly destination: string;
  /** Minutes after the start. */
  readonly calls: readonly {
    readonly stop: Stop;
    readonly metres: number;
    readonly minutes: number;
  }[];
  /** Minutes after the service day's midnight. */
  readonly weekday: readonly number[];
  readonly sunday: readonly number[];
}

function createCourse(line: Line, backwards: boolean): Course {
  const pace = paceOf(line);
  const total = line.calls.at(-1)!.metres;
  const inOrder = backwards ? line.calls.toReversed() : line.calls;
  const calls = inOrder.map(({ stop, metres }, n) => {
    const driven = backwards ? total - metres : metres;
    return { stop, metres, minutes: driven / METRES_A_MINUTE[pace] + n * STANDS };
  });
  const startsOf = (service: string) => {
    const entries = [...service.matchAll(/(\d+):(\d+) (?:every (\d+)|end)/g)].map(
      ([, hour, minute, pause]) => ({
        from: Number(hour) * 60 + Number(minute),
        pause: Number(pause),
      }),
    );
    const starts: number[] = [];
    let time = entries[0].from + Math.floor(chance(`${line.name}${backwards}`) * 10);
    entries.slice(0, -1).forEach(({ pause }, n) => {
      for (; time < entries[n + 1].from; time += pause) starts.push(time);
    });
    return starts;
  };
  return {
    line,
    backwards,
    destination: calls.at(-1)!.stop.name,
    calls,
    weekday: startsOf(WEEKDAY[pace]),
    sunday: startsOf(SUNDAY[pace]),
  };
}

/** Counted from noon, so that the clocks' change at night moves no trip of the day. */
function midnight(time: Date, days = 0): Date {
  const noon = new Date(time.getFullYear(), time.getMonth(), time.getDate() + days, 12);
  return new Date(noon.getTime() - 720 * MINUTE);
}
const pad = (number: number) => String(number).padStart(2, '0');
/** The service day that began at this midnight. */
function dayName(midnightOfDay: Date): string {
  const noon = new Date(midnightOfDay.getTime() + 720 * MINUTE);
  return `${noon.getFullYear()}${pad(noon.getMonth() + 1)}${pad(noon.getDate())}`;
}
const isSunday = (midnightOfDay: Date) =>
  new Date(midnightOfDay.getTime() + 720 * MINUTE).getDay() === 0;

interface Run {
  readonly id: string;
  readonly course: Course;
  /** Milliseconds since 1970. */
  readonly begins: number;
  readonly delay: number;
  readonly live: boolean;
  readonly cancelled: boolean;
}

function runOf(course: Course, day: Date, start: number): Run {
  const { line } = course;
  const id = `${idOf(line)}-${course.backwards ? 2 : 1}-${dayName(day)}-${start}`;
  const luck = chance(id);
  const more = chance(`${id} late`);
  const late = luck < 0.97 ? 1 + Math.floor(more * more * 6) : 7 + Math.floor(more * 6);
  return {
    id,
    course,
    begins: day.getTime() + start * MINUTE,
    delay: luck < 0.6 ? 0 : luck < 0.63 ? -MOST_EARLY : late,
    live: chance(`${id} live`) * 100 < LIVE[paceOf(line)],
    cancelled: chance(`${id} off`) < 0.02,
  };
}

export function createTimetable({ lines }: Network): Timetable {
  const courses = lines.flatMap((line) => [createCourse(line, false), createCourse(line, true)]);
  const byStop = new Map<Stop, { course: Course; minutes: number }[]>();
  for (const course of courses) {
    // Nobody can get on where it ends.
    for (const { stop, minutes } of course.calls.slice(0, -1)) {
      byStop.set(stop, [...(byStop.get(stop) ?? []), { course, minutes }]);
    }
  }

  /** The trips of a course that begin in a span of time. */
  function* runs(course: Course, from: number, to: number): Generator<Run> {
    // Yesterday's last trips run after midnight; tomorrow's first ones close the night.
    for (const days of [-1, 0, 1]) {
      const day = midnight(new Date(from), days);
      for (const start of isSunday(day) ? course.sunday : course.weekday) {
        const begins = day.getTime() + start * MINUTE;
        if (begins > to) break;
        if (begins >= from) yield runOf(course, day, start);
      }
    }
  }

  /** People read minutes: whoever is due at 8:05 may leave until 8:06. */
  const minuteOf = (time: number) => new Date(Math.floor(time / MINUTE) * MINUTE);

  function callOf({ course, begins, delay, live, cancelled, id }: Run, n: number, now: Date): Call {
    const { stop, minutes } = course.calls[n];
    const time = begins + minutes * MINUTE;
    const known = live && !cancelled && time - now.getTime() < LIVE_AHEAD * MINUTE;
    const usual = platformOf(stop, course.line, course.backwards);
    const trackChanged = stop.rail && stop.platforms.length > 2 && chance(`${id} track`) < 0.08;
    const others = stop.platforms.filter((one) => one !== usual);
    return {
      stop,
      planned: minuteOf(time),
      ...(known && { expected: minuteOf(time + delay * MINUTE) }),
      track: trackChanged ? others[Math.floor(chance(id) * others.length)] : usual,
      trackChanged,
    };
  }

  return {
    departures(stop, now, { most = 20 } = {}) {
      const thisMinute = minuteOf(now.getTime()).getTime();
      const found: Departure[] = [];
      for (const { course, minutes } of byStop.get(stop) ?? []) {
        const from = thisMinute - (minutes + MOST_LATE + 1) * MINUTE;
        let left = most;
        for (const run of runs(course, from, from + 1_440 * MINUTE)) {
          const n = course.calls.findIndex((call) => call.stop === stop);
          const call = callOf(run, n, now);
          if ((call.expected ?? call.planned).getTime() < thisMinute) continue;
          const { line, destination } = course;
          const { id, cancelled } = run;
          found.push({ ...call, tripId: id, line, destination, cancelled });
          if (!--left) break;
        }
      }
      const leaves = ({ planned, expected }: Departure) => (expected ?? planned).getTime();
      return found.sort((a, b) => leaves(a) - leaves(b)).slice(0, most);
    },

    trip(id, now) {
      const [, name, way, year, month, date, start] =
        /^(\w+)-([12])-(\d{4})(\d\d)(\d\d)-(\d+)$/.exec(id) ?? [];
      const course = courses.find(
        ({ line, backwards }) => idOf(line) === name && backwards === (way === '2'),
      );
      const day = midnight(new Date(Number(year), Number(month) - 1, Number(date)));
      const starts = course && (isSunday(day) ? course.sunday : course.weekday);
      if (!starts?.includes(Number(start)) || dayName(day) !== `${year}${month}${date}`)
        return null;
      const run = runOf(course!, day, Number(start));
      const { line, destination, calls } = course!;
      return {
        id,
        line,
        destination,
        cancelled: run.cancelled,
        calls: calls.map((_, n) => callOf(run, n, now)),
      };
    },

    vehiclesOfLines(now) {
      const time = now.getTime();
      const found: LineVehicle[] = [];
      for (const course of courses) {
        const last = course.calls.at(-1)!.minutes;
        const from = time - (last + MOST_LATE) * MINUTE;
        for (const { id, begins, delay, cancelled } of runs(
          course,
          from,
          time + MOST_EARLY * MINUTE,
        )) {
          const driven = (time - begins) / MINUTE - delay;
          if (cancelled || driven < 0 || driven > last) continue;
          const metres = placeAfter(course, driven);
          const { line, destination, backwards } = course;
          const { point, angle } = along(line.path, metres);
          const heading = 90 - (angle * 180) / Math.PI + (backwards ? 180 : 0);
          found.push({
            tripId: id,
            line,
            destination,
            at: point,
            heading: Math.round((heading + 720) % 360),
            delay,
          });
        }
      }
      return found;
    },
  };
}

/** Metres along the line so many minutes after the start: it stands at a stop, then drives on. */
function placeAfter({ calls }: Course, minutes: number): number {
  const next = calls.findIndex((call) => call.minutes > minutes);
  if (next < 1) return calls.at(next ? -1 : 0)!.metres;
  const [from, to] = [calls[next - 1], calls[next]];
  const part = (minutes - from.minutes) / (to.minutes - from.minutes - STANDS);
  return from.metres + (to.metres - from.metres) * Math.min(1, part);
}
