import type { PlatformTime, Weekday } from '../../backend/contracts/tandro.service';
import { HAS_ZONE, LocalClock } from '../../core/formats/local-date-time';

/** Where the cars stand. Their owner's phone may have travelled further. */
const ZONE = 'Europe/Berlin';
const DAY = 86_400_000;
export const HOUR = 3_600_000;

const WEEKDAYS: readonly Weekday[] = [
  'SUNDAY',
  'MONDAY',
  'TUESDAY',
  'WEDNESDAY',
  'THURSDAY',
  'FRIDAY',
  'SATURDAY',
];

/** As the clocks in the town show it: "2026-12-28T10:00:00". Such texts can be compared. */
export type TownTime = string;

// Sweden writes dates as computers do.
const clock = new Intl.DateTimeFormat('sv-SE', {
  timeZone: ZONE,
  dateStyle: 'short',
  timeStyle: 'medium',
});

/** The platform writes its times in three ways. */
export function townTime(time: PlatformTime): TownTime {
  if (typeof time === 'string' && !HAS_ZONE.test(time)) {
    const [day, clockTime = ''] = time.split('T');
    return `${day}T${clockTime.slice(0, 8)}${'00:00:00'.slice(clockTime.slice(0, 8).length)}`;
  }
  return clock.format(new Date(time)).replace(' ', 'T');
}

/** The town's time as if it were UTC: for reckoning with days and for the calendar's drawing. */
export const fieldsOf = (time: TownTime): Date => new Date(`${time}Z`);
export const townTimeOf = (fields: Date): TownTime => fields.toISOString().slice(0, 19);

/** By the clock: its hour hand moves on, also in the night in which an hour comes twice. */
export const hourAfter = (time: TownTime): TownTime =>
  townTimeOf(new Date(fieldsOf(time).getTime() + HOUR));

const aheadAt = (time: number) => fieldsOf(townTime(time)).getTime() - time;

/**
 * In epoch milliseconds. Of the hour that comes twice in autumn it is the first one; what the clocks
 * leave out in spring is an hour later.
 */
export function instant(time: PlatformTime): number {
  if (typeof time === 'number') return time;
  if (HAS_ZONE.test(time)) return Date.parse(time);
  const town = townTime(time);
  const fields = fieldsOf(town).getTime();
  const [before, after] = [fields - DAY, fields + DAY].map((near) => fields - aheadAt(near));
  return townTime(before) !== town && townTime(after) === town ? after : before;
}

/** The town's clock for `beganAt` and `comesAt`. */
export const TOWN: LocalClock = { read: instant, write: townTime };

export const dayOf = (time: TownTime): string => time.slice(0, 10);
export const weekdayOf = (time: TownTime): Weekday => WEEKDAYS[fieldsOf(time).getUTCDay()];
