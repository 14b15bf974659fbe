import type { Observable } from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import type { CardCheck } from '../../backend/bookings/booking-requests';
import type { ShoppingCart } from '../../backend/bookings/shopping-cart';
import type { AlertDialogData } from '../../core/dialog/dialogs';
import type { Brought, Wish } from '../../bookings/state/open-order';

export interface OrderPart {
  /** What the customer calls the part; a ticket's own name, by which it is found again. */
  readonly name: string;
  readonly amount: number;
  /** A vehicle or a bus; else tickets. */
  readonly isRide: boolean;
}

type Words = Pick<AlertDialogData, 'title' | 'text' | 'okButtonText' | 'url' | 'urlTitle'>;

export interface NewPrice {
  readonly price: number;
  /** For a cart: what the platform proposes now, at prices that the customer hasn't agreed to yet. */
  readonly cart?: ShoppingCart;
}

/** What the customer has agreed to, and the words that tell how it ended. */
export interface JourneyOrder {
  /** The same for the same wish. */
  readonly text: string;
  readonly parts: readonly OrderPart[];
  /** How the vehicles and buses that the order brings are recognised. */
  readonly bookings?: Wish['bookings'];
  /** Asks what the order costs by now: null when the customer has seen that price. */
  readonly look$?: Observable<NewPrice | null>;
  /** The customer's bank may have a question first. */
  readonly hasCardCheck: boolean;
  /** A visitor has ordered: once he is signed in, his own tickets and prices count, as `failure` says. */
  readonly isVisitors?: boolean;
  /** Under which a failure is reported. */
  readonly tag: string;
  /** An answer of null, or none at all, is a failure. */
  send(card: CardCheck): Observable<Booking | null>;
  success(): Words;
  failure(): Words;
  /** Whether what was booked lies among the tickets. */
  leadsToTickets(booking: Pick<Booking, 'mobilityType'>): boolean;
}

/** Stands for a booking of which only its tickets tell. */
export const TICKETS: Booking = { id: 0, status: 'CONFIRMED', mobilityType: 'PUBLIC_TRANSPORT' };

export type OrderResult =
  | { readonly is: 'booked'; readonly booking: Booking | null }
  /** By an order before this one. This one wasn't sent. */
  | { readonly is: 'bookedBefore'; readonly brought: Brought }
  /** The customer has agreed to another price. The order wasn't sent. */
  | { readonly is: 'priceChanged'; readonly now: NewPrice }
  | { readonly is: 'partly'; readonly brought: Brought; readonly missing: readonly OrderPart[] };

/** Where the platform names no parts, a ticket is all there is. */
export const ticketsIn = ({ parts }: Pick<JourneyOrder, 'parts'>): number =>
  parts.length ? parts.reduce((sum, { isRide, amount }) => sum + (isRide ? 0 : amount), 0) : 1;

/** What of an order isn't there. A ride comes with one booking, however many vehicles it takes. */
export function missingParts(parts: readonly OrderPart[], brought: Brought): OrderPart[] {
  // Where there is but one kind of ticket, none can be taken for another, whatever it is called.
  const hasKinds = parts.filter(({ isRide }) => !isRide).length > 1;
  return parts.flatMap((part) => {
    const there = part.isRide
      ? brought.bookings.length && part.amount
      : brought.tickets.filter(({ name }) => !hasKinds || name === part.name).length;
    return there < part.amount ? [{ ...part, amount: part.amount - there }] : [];
  });
}
