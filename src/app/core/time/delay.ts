const MINUTE = 60_000;

/** Whole minutes, halves rounded up; never -0. */
export const calculateDelay = (time: number, plannedTime: number) =>
  Math.round((time - plannedTime) / MINUTE) || 0;
