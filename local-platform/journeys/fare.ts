import type { Journey, JourneySegment } from '../../src/app/backend/journeys/journey';
import type { PlatformState } from '../state/platform-state.ts';
import { singleFor } from '../tickets/offers.ts';
import { ownTicketName } from '../tickets/subscriptions.ts';
import { morlen, type Stop } from '../town/index.ts';
import { fareOf } from '../world/fares.ts';

/** What the lines of a journey cost, with the ticket that it takes. */
export interface Fare {
  /** Null where nobody here knows it: tickets for the regional trains are the railway's own. */
  readonly price: number | null;
  readonly ticketName?: string;
  /** All that one gets on or off at; empty without any line. */
  readonly stops: readonly Stop[];
  /** "A" is the town. */
  readonly level: string;
}

export function fareOfJourney(
  state: PlatformState,
  userId: number | undefined,
  segments: readonly JourneySegment[],
): Fare {
  const rides = segments.flatMap(({ tripId, startPrediction, endPrediction, lengthInM }) => {
    const trip = tripId ? morlen().trip(tripId, state.now()) : null;
    const [on, off] = [startPrediction, endPrediction].map(
      (end) => trip?.calls[(end?.visitNumber ?? 0) - 1],
    );
    return trip && on && off ? [{ line: trip.line, on, off, metres: lengthInM ?? Infinity }] : [];
  });
  const stops = rides.flatMap(({ on, off }) => [on.stop, off.stop]);
  const vantro = segments.find(({ modalType }) => modalType === 'VANTRO');
  // The operator's called bus drives in the town, and takes whoever has a ticket for it.
  const zones = [...stops, ...(vantro ? [{ zone: 1 }] : [])];
  if (!zones.length) return { price: 0, stops, level: 'A' };
  const level = 'ABC'[Math.max(...zones.map(({ zone }) => zone)) - 1];
  const begins = rides[0]?.on.planned.getTime() ?? vantro!.startPrediction!.scheduledDepartureTime;
  const own = ownTicketName(state, userId, level, new Date(begins));
  if (own) return { price: 0, ticketName: own, stops, level };
  if (rides.some(({ line }) => line.kind === 'TRAIN')) return { price: null, stops, level };
  const { price, fareCode } = fareOf(
    zones,
    zones.length > 2 || vantro ? Infinity : rides[0].metres,
  );
  const single = singleFor(state, price);
  return {
    price: single?.priceAdult ?? price,
    ticketName: single?.ticketName ?? fareCode,
    stops,
    level,
  };
}

export const priceOf = ({ price, ticketName }: Fare): Partial<Journey> => ({
  price: { price },
  ticketTypeId: ticketName,
});
