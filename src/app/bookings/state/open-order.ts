import type { Booking } from '../../backend/bookings/booking';
import type { Ticket, TicketValidation } from '../../backend/tickets/ticket';

/** By what a booking is known: all that is given has to fit. */
export interface BookingMark {
  readonly number?: string;
  readonly type?: Booking['mobilityType'];
  readonly vehicleId?: string;
  readonly placeId?: number;
  readonly begin?: string | null;
  readonly end?: string | null;
}

/** What is ordered, and what that brings, by which an order whose answer got lost is found again. */
export interface Wish {
  /** The same for the same wish. */
  readonly text: string;
  /** New tickets: with this name, or with any where nobody knows it beforehand. One, unless said otherwise. */
  readonly tickets?: { readonly name: string | null; readonly amount?: number };
  /** One more ride of this ticket, and nothing else. */
  readonly rideOf?: number;
  /** A new booking like one of these. */
  readonly bookings?: readonly BookingMark[];
  /** The platform knows the order by its id, and carries it out once, however often it is sent. */
  readonly isKnownById?: boolean;
}

export interface Brought {
  readonly tickets: readonly Ticket[];
  readonly bookings: readonly Booking[];
}

/** What the customer has. */
export interface There extends Brought {
  /** The tickets are the device's own copy, in which some may be missing. */
  readonly isCopy: boolean;
}

export const NOTHING: Brought = { tickets: [], bookings: [] };
export const isAnything = ({ tickets, bookings }: Brought) => tickets.length + bookings.length > 0;

/** What was there before an order went out, by id. */
export interface Before {
  /**
   * Set where only the device's copy told the tickets, in which some may be missing: only what was made
   * later than all of them, by the platform's clock, is new.
   */
  readonly newest: number | null;
  readonly tickets: readonly number[];
  readonly rides: readonly (number | string)[];
  readonly bookings: readonly number[];
}

export const NOTHING_BEFORE: Before = { newest: null, tickets: [], rides: [], bookings: [] };

export function beforehand({ tickets, isCopy, bookings }: There, rideOf?: number): Before {
  const rides = tickets.find(({ id }) => id === rideOf)?.validations ?? [];
  const made = rideOf === undefined ? tickets.map(madeAt) : rides.map(madeAt);
  return {
    newest: isCopy ? Math.max(0, ...made) : null,
    tickets: tickets.map(({ id }) => id),
    rides: rides.map(({ validationId }) => validationId),
    bookings: bookings.map(({ id }) => id),
  };
}

/** An order as the device keeps it: nobody can read there what was ordered. */
export interface OpenOrder {
  readonly orderId: string;
  /** "sent": nobody knows how it ended. "asked": the bank has a question, and nothing is booked yet. */
  readonly is: 'sent' | 'asked' | 'answered';
  /** Since when, in epoch milliseconds by this device. */
  readonly at: number;
  readonly text: string;
  readonly tickets?: { readonly name: string | null; readonly amount: number };
  readonly rideOf?: number;
  readonly bookings?: readonly Readonly<Record<string, string>>[];
  /** What was there when it went out; null where nobody could tell. */
  readonly before: Before | null;
  /** What it has brought, by id, as far as its answer says so. */
  readonly named?: Named;
}

interface Named {
  readonly tickets?: readonly number[];
  readonly bookings?: readonly number[];
}

/** Tells texts apart without showing what they say. */
export function hidden(text: string): string {
  let [one, other] = [7, 11];
  for (const sign of text) {
    one = Math.imul(one ^ sign.codePointAt(0)!, 0x5bd1e995);
    other = Math.imul(other + sign.codePointAt(0)!, 0x01000193);
  }
  return [one, other].map((part) => (part >>> 0).toString(36)).join('.');
}

/** 18:00 and 18:00:00 are the same. */
const toMinute = (time?: string | null) => time?.slice(0, 'YYYY-MM-DDTHH:mm'.length);

const MARKS: Readonly<
  Record<keyof BookingMark, (booking: Booking) => string | number | null | undefined>
> = {
  number: ({ bookingNumber }) => bookingNumber,
  type: ({ mobilityType }) => mobilityType,
  vehicleId: ({ bookingResourceId }) => bookingResourceId,
  placeId: ({ fromPlace }) => fromPlace?.id,
  begin: ({ beginLocalDateTime }) => toMinute(beginLocalDateTime),
  end: ({ endLocalDateTime }) => toMinute(endLocalDateTime),
};

export function unreadable({ text, tickets, rideOf, bookings }: Wish) {
  return {
    text: hidden(text),
    tickets: tickets && {
      name: tickets.name === null ? null : hidden(tickets.name),
      amount: tickets.amount ?? 1,
    },
    rideOf,
    bookings: bookings?.map(({ begin, end, ...mark }) =>
      Object.fromEntries(
        Object.entries({ ...mark, begin: toMinute(begin), end: toMinute(end) }).flatMap(
          ([name, value]) => (value == null ? [] : [[name, hidden(String(value))]]),
        ),
      ),
    ),
  };
}

/** Whether a former order may have brought what is wished. `agreed`: when the customer said yes. */
export function concerns(wish: Wish, order: OpenOrder, agreed: number): boolean {
  const isSame = order.text === hidden(wish.text);
  // The customer said yes in another window before this order had its answer.
  if (order.is === 'answered') return isSame && order.at > agreed;
  if (isSame || order.is === 'asked') return isSame && order.is === 'sent';
  if (wish.rideOf !== undefined || order.rideOf !== undefined) return false;
  return (!!wish.tickets && !!order.tickets) || (!!wish.bookings && !!order.bookings);
}

/** What an answer says of what its order has brought. */
export function namedIn(answer: unknown, { tickets, bookings }: OpenOrder): Named {
  const idsOf = (list: readonly { readonly id?: unknown }[]) =>
    list.flatMap(({ id }) => (typeof id === 'number' && id ? [id] : []));
  if (Array.isArray(answer)) return tickets ? { tickets: idsOf(answer) } : {};
  const booking = (answer ?? {}) as Partial<Booking>;
  const ids = idsOf([booking, ...(booking.childrenBookings ?? [])]);
  return bookings && ids.length ? { bookings: ids } : {};
}

/** What this order has brought, of all that is there: nothing that belongs to an answered one. */
export function broughtBy(order: OpenOrder, there: Brought, orders: readonly OpenOrder[]): Brought {
  if (order.rideOf !== undefined) return fruitsOf(order, there);
  const its = orders.findIndex(({ orderId }) => orderId === order.orderId);
  let { tickets, bookings } = there;
  const leaveTo = (one: OpenOrder, isEarlier: boolean) => {
    if (one.is !== 'answered' || one.rideOf !== undefined) return;
    const fruits = fruitsOf(one, { tickets, bookings }, isEarlier);
    tickets = tickets.filter((ticket) => !fruits.tickets.includes(ticket));
    bookings = bookings.filter((booking) => !fruits.bookings.includes(booking));
  };
  // Earlier orders have brought the earliest tickets, later ones the latest.
  orders.slice(0, its).forEach((one) => leaveTo(one, true));
  orders
    .slice(its + 1)
    .reverse()
    .forEach((one) => leaveTo(one, false));
  return fruitsOf(order, { tickets, bookings });
}

/** Some tickets only say when their first ride was made. */
const madeAt = (one: Ticket | TicketValidation): number => {
  const ride = 'validations' in one ? one.validations?.[0] : null;
  return new Date(one.creationDate ?? ride?.creationDate ?? 0).getTime();
};

function fruitsOf(order: OpenOrder, there: Brought, isEarlier = false): Brought {
  const { is, named, tickets: wanted } = order;
  const isIn = (ids: readonly number[]) => (one: { readonly id: number }) => ids.includes(one.id);
  // An order whose answer names nothing has brought as much as was wanted.
  const [tickets, bookings] = is === 'answered' ? [wanted?.amount ?? 1, 1] : [Infinity, Infinity];
  const inTurn = (one: Ticket, other: Ticket) =>
    isEarlier ? madeAt(one) - madeAt(other) : madeAt(other) - madeAt(one);
  return {
    tickets: named?.tickets
      ? there.tickets.filter(isIn(named.tickets))
      : there.tickets
          .filter((one) => isNewTicketOf(order, one))
          .sort(inTurn)
          .slice(0, tickets),
    bookings: named?.bookings
      ? there.bookings.filter(isIn(named.bookings))
      : there.bookings.filter((one) => isNewBookingOf(order, one)).slice(0, bookings),
  };
}

function isNewTicketOf({ rideOf, tickets, before }: OpenOrder, ticket: Ticket): boolean {
  if (!before) return false;
  const isLater = (one: Ticket | TicketValidation) => madeAt(one) >= (before.newest ?? 0);
  const isNewRide = (ride: TicketValidation) =>
    !before.rides.includes(ride.validationId) && isLater(ride);
  if (rideOf !== undefined) return ticket.id === rideOf && !!ticket.validations?.some(isNewRide);
  const isWanted = !!tickets && [hidden(ticket.name), null].includes(tickets.name);
  return isWanted && !before.tickets.includes(ticket.id) && isLater(ticket);
}

function isNewBookingOf({ bookings, before }: OpenOrder, booking: Booking): boolean {
  // The bank has yet to agree to this booking, or it is only a ticket.
  if (booking.status === 'PLANNED' || booking.mobilityType === 'PUBLIC_TRANSPORT') return false;
  const fits = (mark: Readonly<Record<string, string>>) =>
    Object.entries(mark).every(
      ([name, wanted]) =>
        hidden(String(MARKS[name as keyof BookingMark]?.(booking) ?? '')) === wanted,
    );
  return !!before && !before.bookings.includes(booking.id) && !!bookings?.some(fits);
}
