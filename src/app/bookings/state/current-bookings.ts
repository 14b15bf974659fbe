import { Booking, isUniqueBookingType } from '../../backend/bookings/booking';

/** In use, or on hold by the customer. */
export const runs = ({ status }: Booking) => status === 'UNLOCKED' || status.includes('PAUSED');
const isCurrent = (booking: Booking) => runs(booking) || booking.status === 'CONFIRMED';

/**
 * The one rental that the customer is using. The platform lists what is to come beside it, in any
 * order: what runs comes before what is reserved, and among equals the one already shown stays.
 */
export function currentRental(
  bookings: readonly Booking[],
  held?: Pick<Booking, 'id'> | null,
): Booking | null {
  const current = bookings.filter((one) => isUniqueBookingType(one) && isCurrent(one));
  const running = current.filter(runs);
  const candidates = running.length ? running : current;
  return candidates.find(({ id }) => id === held?.id) ?? candidates.at(-1) ?? null;
}

/** What the customer has just done to a booking, as the platform answered it. */
export interface Deed {
  readonly booking: Booking;
  /** How the platform may still list it. */
  readonly before: readonly Booking[];
  readonly hasEnded: boolean;
  /** When, in milliseconds. */
  readonly at: number;
}

const standsAs = (one: Booking) => (other: Booking) =>
  one.status === other.status && !!one.vehicleLocked === !!other.vehicleLocked;

/**
 * A list that doesn't know yet what the customer has done, put right. What stands neither as before
 * nor as he has left it is news: somebody has closed the lock by hand, say.
 */
export function afterDeeds(listed: readonly Booking[], deeds: readonly Deed[]): readonly Booking[] {
  const done = new Map(deeds.map((deed) => [deed.booking.id, deed]));
  const isNew = ({ booking, hasEnded }: Deed) =>
    !hasEnded && !listed.some(({ id }) => id === booking.id);
  return [
    ...listed
      .filter(({ id }) => !done.get(id)?.hasEnded)
      .map((one) => {
        const deed = done.get(one.id);
        return deed?.before.some(standsAs(one)) ? deed.booking : one;
      }),
    ...deeds.filter(isNew).map(({ booking }) => booking),
  ];
}

/** What else changes in a booking says nothing new about its vehicle. */
export const stageOf = (booking: Booking | null): string =>
  [booking?.id, booking?.status, booking?.vehicleLocked].join();
