const QUARTER = 15;

/** Times in steps of a quarter of an hour, in the device's zone. */
export const QuarterHourTimeUtil = {
  /** A time that is full already moves on as well. */
  roundToNextFullQuarter: (time: Date): Date => fullQuarter(time, 1),

  roundToPreviousFullQuarter: (time: Date): Date => fullQuarter(time, 0),

  /** The quarter of its hour, from 0. */
  calcQuarter: (time: Date): number => Math.floor(time.getMinutes() / QUARTER),

  /** The hour may be 24. */
  getNextQuarterAndHour(time: Date): { readonly hour: number; readonly quarter: number } {
    const quarter = Math.ceil(time.getMinutes() / QUARTER);
    return { hour: time.getHours() + Math.floor(quarter / 4), quarter: quarter % 4 };
  },

  createTimeString: (hour: number, minute: number): string =>
    `${twoDigits(hour)}:${twoDigits(minute)} Uhr`,
};

/** Counted from the epoch: in autumn an hour of the clock comes twice. */
function fullQuarter(time: Date, later: number): Date {
  const length = QUARTER * 60_000;
  return new Date((Math.floor(time.getTime() / length) + later) * length);
}

const twoDigits = (part: number): string => String(part).padStart(2, '0');
