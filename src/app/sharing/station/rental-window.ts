import { QuarterHourTimeUtil } from '../../on-demand/state/quarter-hour-time';

/** When a car is wanted: two points in time. */
export interface RentalWindow {
  readonly start: Date;
  readonly end: Date;
}

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

const later = (time: Date, by: number) => new Date(time.getTime() + by);
const minuteOf = (time: Date) => Math.floor(time.getTime() / MINUTE);
const thisQuarter = QuarterHourTimeUtil.roundToPreviousFullQuarter;

const ofAnHour = (start: Date): RentalWindow => ({ start, end: later(start, HOUR) });

/** What a station begins with: the times that were chosen last, as far as they are still to come. */
export function firstWindow(now: Date, last: Partial<RentalWindow>): RentalWindow {
  const start = last.start && last.start > thisQuarter(now) ? last.start : thisQuarter(now);
  return last.end && last.end > start ? { start, end: last.end } : ofAnHour(start);
}

export function withStart({ end }: RentalWindow, chosen: Date, now: Date): RentalWindow {
  const start = chosen < thisQuarter(now) ? thisQuarter(now) : chosen;
  return end > start ? { start, end } : ofAnHour(start);
}

export const withEnd = ({ start }: RentalWindow, end: Date): RentalWindow => ({
  start: end > start ? start : later(end, -HOUR),
  end,
});

export const movedBy = ({ start, end }: RentalWindow, hours: number): RentalWindow => ({
  start: later(start, hours * HOUR),
  end: later(end, hours * HOUR),
});

/** What is asked for: it begins with the current quarter of an hour at the earliest. */
export function settled({ start, end }: RentalWindow, now: Date): RentalWindow {
  if (isWindowOver({ end }, now)) return ofAnHour(thisQuarter(now));
  const begin = minuteOf(start) > minuteOf(now) ? start : thisQuarter(now);
  return minuteOf(end) > minuteOf(begin) ? { start: begin, end } : ofAnHour(begin);
}

export const isWindowOver = ({ end }: Pick<RentalWindow, 'end'>, now: Date) =>
  minuteOf(end) <= minuteOf(now);

/** Whether a car's charge of now is the one that it will start with. */
export const isAboutNow = ({ start }: RentalWindow, now: Date) =>
  Math.abs(start.getTime() - now.getTime()) < 15 * MINUTE;

/** Kilometres that an electric car is expected to go, as its booking suggests them. */
export function usualDistance({ start, end }: RentalWindow): number {
  const hours = Math.ceil(Math.floor((end.getTime() - start.getTime()) / 1_000) / 3_600);
  return Math.min(15 * hours, 99);
}
