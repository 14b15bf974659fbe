import type { LineData, LinePrediction } from '../../backend/places/line-data';

/** Returns the stops of a trip. Forecasts may end on the way: from there on, a late vehicle stays as late. */
export function stopsOf(course?: LineData | null): readonly LinePrediction[] {
  let delay = 0;
  return (course?.linePredictions ?? []).map((stop) => {
    const { plannedTime, actualTime } = stop;
    if (!plannedTime) return stop;
    if (actualTime) delay = actualTime - plannedTime;
    return actualTime || delay <= 0 ? stop : { ...stop, actualTime: plannedTime + delay };
  });
}
