const QUARTER = 15;

/** Times in steps of a quarter of an hour, in the device's zone. */
export const QuarterHourTimeUtil = {
  /** A time that is full already moves on as well. */
  roundToNextFullQuarter: (time: Date): Date => fullQuarter(time, 1),

  roundToPreviousFullQuarter: (time: Date): Date => fullQuarter(time, 0),
};

/** Counted from the epoch: in autumn an hour of the clock comes twice. */
function fullQuarter(time: Date, later: number): Date {
  const length = QUARTER * 60_000;
  return new Date((Math.floor(time.getTime() / length) + later) * length);
}
