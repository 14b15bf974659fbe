import type { TandroCar } from '../../backend/contracts/tandro.service';
import type { TandroCalendarEvent } from './calendar-entries';
import { dayOf, HOUR, hourAfter, instant, TownTime, townTime, weekdayOf } from './town-time';

const MINUTE = 60_000;
const QUARTER = 15 * MINUTE;

export interface Selection {
  readonly start: TownTime;
  readonly end: TownTime;
}

/** Reasons that the owner is told; "UNTOLD" is any other, which he sees himself. */
export type Objection = 'ONLY_SOME_WEEKDAYS' | 'RELEASED_ALREADY' | 'HOLIDAY' | 'UNTOLD';

/** From the next quarter of an hour on; late in the evening from midnight, which no release goes past. */
export function nextHour(now: number): Selection {
  const minute = Math.floor(now / MINUTE) * MINUTE;
  const quarter = townTime(Math.ceil(minute / QUARTER) * QUARTER);
  const day = dayOf(hourAfter(quarter));
  const start = day === dayOf(quarter) ? quarter : `${day}T00:00:00`;
  return { start, end: hourAfter(start) };
}

/** Why the car can't be released at this time; null when it can, as far as the app knows. */
export function objectionTo(
  { start, end }: Selection,
  car: TandroCar,
  entries: readonly TandroCalendarEvent[],
  now: number,
): Objection | null {
  const weekdays = car.groupReleasableOnWeekdays;
  const days = [start, end].map(dayOf);
  const [from, to] = [instant(start), instant(end)];
  const isIn = ({ type, ...entry }: TandroCalendarEvent) =>
    type === 'HOLIDAY'
      ? days.includes(dayOf(entry.start))
      : from < instant(entry.slot!.endDateTime) && instant(entry.slot!.startDateTime) < to;
  const inTheWay = entries.filter(isIn);

  if (weekdays && ![start, end].every((time) => weekdays.includes(weekdayOf(time)))) {
    return 'ONLY_SOME_WEEKDAYS';
  }
  if (inTheWay.some(({ type }) => type === 'RELEASE_SLOT')) return 'RELEASED_ALREADY';
  if (inTheWay.length && !car.groupReleasableOnHolidays) return 'HOLIDAY';
  const isPossible =
    car.active !== false && !!weekdays && days[0] === days[1] && from > now && to - from >= HOUR;
  return isPossible ? null : 'UNTOLD';
}
