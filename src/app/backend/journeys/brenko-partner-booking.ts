import type { Journey, JourneySegment } from './journey';

const PROVIDER_NAME = 'BRENKO';

/** Legs with a car of the partner, which only the partner's own page can book. */
export const listBrenkoSegments = ({ segments }: Journey): JourneySegment[] =>
  (segments ?? []).filter(({ provider }) => provider?.toUpperCase() === PROVIDER_NAME);

export const containsBrenkoSegment = (journey: Journey): boolean =>
  listBrenkoSegments(journey).length > 0;
