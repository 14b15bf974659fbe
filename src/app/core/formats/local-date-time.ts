/** A time in epoch milliseconds as the platform writes it: "2024-03-05T14:07:00", on the device's clock. */
export function localDateTime(time: number): string {
  const offset = new Date(time).getTimezoneOffset() * 60_000;
  return new Date(time - offset).toISOString().slice(0, 19);
}

const HOUR = 3_600_000;
/** Some of the platform's times name their zone. */
export const HAS_ZONE = /T.*(Z|[+-]\d\d:?\d\d)$/i;

/** The clock that texts without a zone go by: from text to moment, and back. */
export interface LocalClock {
  readonly read: (text: string) => number;
  readonly write: (time: number) => string;
}
const DEVICE: LocalClock = { read: Date.parse, write: localDateTime };

/** The moments that a text can mean: none without a time, two in the hour that comes twice in autumn. */
function momentsOf(text: string | null | undefined, { read, write }: LocalClock) {
  const time = text ? read(text) : NaN;
  if (isNaN(time)) return [];
  const fits = (one: number) => write(one) === write(time);
  return HAS_ZONE.test(text!) ? [time] : [time - HOUR, time, time + HOUR].filter(fits);
}

type Read = (text: string | null | undefined, now: Date | number, clock?: LocalClock) => number;

/** When something began, in epoch milliseconds. Of two moments it is the later one that has passed. */
export const beganAt: Read = (text, now, clock = DEVICE) => {
  const moments = momentsOf(text, clock);
  return moments.findLast((moment) => moment <= +now) ?? moments[0] ?? NaN;
};

/** When something comes or ends. Of two moments it is the earlier one still to come. */
export const comesAt: Read = (text, now, clock = DEVICE) => {
  const moments = momentsOf(text, clock);
  return moments.find((moment) => moment > +now) ?? moments.at(-1) ?? NaN;
};
