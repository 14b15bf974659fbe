import type { Booking, BookingStatus } from '../../src/app/backend/bookings/booking';
import { customer } from '../accounts/sessions.ts';
import type { Account } from '../accounts/accounts.ts';
import { notFound, type Call } from '../server/http.ts';
import { localText } from '../state/local-time.ts';
import { remembers, type PlatformState } from '../state/platform-state.ts';
import { leaveVehicle } from '../world/fleet.ts';
import { everyKind } from './every-kind.ts';
import { readyMadeBookings } from './ready-made.ts';

export interface Kept {
  readonly userId: number;
  booking: Booking;
  /**
   * Since when the vehicle is ridden and until when it is held, in epoch milliseconds: in the night when
   * the clocks go back a local time means two moments.
   */
  began?: number;
  heldUntil?: number;
  /** Milliseconds of the ride in which the vehicle was parked, and since when it is parked now. */
  parked?: number;
  parkedSince?: number | null;
  /** The part of the price that isn't paid as a ticket. */
  fee?: number;
  /** Was over when the platform started: the clock no longer changes its status. */
  isHistory?: boolean;
  /** What changes about the booking as time passes. */
  asOf?: (now: Date) => Partial<Booking>;
}

const storeOf = remembers(() => ({ last: 4_710, list: null as Kept[] | null }));

const VEHICLES: readonly string[] = ['CAR_SHARING', 'BIKE_SHARING', 'SCOOTER', 'ROLLER_SHARING'];

/** Who has booked a bit of everything: privately, and at work. */
const COLLECTORS = [15, 16];
const firstIdOf = (userId: number) => userId * 1_000;

/** All customers' bookings as they stand now: a reservation runs out by itself. */
export function bookingsOf(state: PlatformState): Kept[] {
  const store = storeOf(state);
  store.list ??= [
    ...readyMadeBookings(state.now()).map(({ userId, booking }) => ({
      userId,
      booking: { ...booking, id: ++store.last },
    })),
    ...COLLECTORS.flatMap((userId) =>
      everyKind(state.now(), userId === 16).map((booking, index) => ({
        userId,
        booking: { ...booking, id: firstIdOf(userId) + index },
        isHistory: (booking.endLocalDateTime ?? '9') < localText(state.now()),
      })),
    ),
  ];
  const now = state.now().getTime();
  for (const kept of store.list) {
    if (kept.asOf && kept.booking.status !== 'CANCELLED') change(kept, kept.asOf(state.now()));
    const { status, mobilityType, endLocalDateTime, originalEndLocalDateTime } = kept.booking;
    const isHeld = status === 'CONFIRMED' || status === 'PLANNED';
    const end = originalEndLocalDateTime ?? endLocalDateTime;
    if (!isHeld || kept.isHistory || !end) continue;
    if ((kept.heldUntil ?? Date.parse(end)) > now) continue;
    // A vehicle that nobody has fetched goes back; a tram has left with its passengers.
    const goesBack = !!originalEndLocalDateTime || VEHICLES.includes(mobilityType);
    kept.booking = { ...kept.booking, status: goesBack ? 'EXPIRED' : 'USED' };
    if (goesBack) release(state, kept.booking);
  }
  return store.list;
}

export const release = (
  state: PlatformState,
  booking: Booking,
  at?: { lat: number; lon: number },
) => leaveVehicle(state, booking.provider!.name, booking.bookingResourceId ?? '', at);

export function addBooking(call: Call, account: Account, booking: Omit<Booking, 'id'>): Kept {
  const list = bookingsOf(call.state);
  const { customerType, firstname, lastname, userId } = account;
  const kept = {
    userId,
    booking: {
      ...booking,
      id: ++storeOf(call.state).last,
      customer: { customerType, name: `${firstname} ${lastname}` },
    },
  };
  list.push(kept);
  return kept;
}

/** The customer's own booking with this id; another customer's is not found. */
export function ownBooking(call: Call, id: unknown): Kept {
  const { userId } = customer(call);
  const found = bookingsOf(call.state).find(
    (kept) => kept.userId === userId && String(kept.booking.id) === String(id),
  );
  if (!found) throw notFound();
  return found;
}

/** A rental that the customer has now, reserved or under way. */
export const isRental = (kept: Kept) =>
  isRunning(kept) ||
  (kept.booking.status === 'CONFIRMED' && !!kept.booking.originalEndLocalDateTime);

export function change(kept: Kept, fields: Partial<Booking>): Booking {
  return (kept.booking = { ...kept.booking, ...fields });
}

const RUNNING: readonly BookingStatus[] = [
  'UNLOCKED',
  'PAUSED',
  'PAUSED_LOCKED',
  'PAUSED_UNLOCKED',
];
export const isRunning = ({ booking }: Kept) => RUNNING.includes(booking.status);
export const isCurrent = (kept: Kept) =>
  isRunning(kept) || ['CONFIRMED', 'PLANNED'].includes(kept.booking.status);
