import type { Observable } from 'rxjs';

import type { Booking } from '../../backend/bookings/booking';
import type { CardCheck } from '../../backend/bookings/booking-requests';
import type { ShoppingCart } from '../../backend/bookings/shopping-cart';
import type { AlertDialogData } from '../../core/dialog/dialogs';
import type { Brought, Wish } from '../../bookings/state/open-order';

export interface OrderPart {
  /** As the customer knows it; a ticket's is its own. */
  readonly name: string;
  readonly amount: number;
  /** A vehicle or a bus; else tickets. */
  readonly isRide: boolean;
}

type Words = Pick<AlertDialogData, 'title' | 'text' | 'okButtonText' | 'url' | 'urlTitle'>;

export interface NewPrice {
  readonly price: number;
  /** Where a cart was bought: what the platform proposes now. He hasn't been asked for its prices yet. */
  readonly cart?: ShoppingCart;
}

/** What the customer has agreed to, with all that its end is told with. */
export interface JourneyOrder {
  /** The same for the same wish. */
  readonly text: string;
  readonly parts: readonly OrderPart[];
  /** By what the vehicles and buses that it brings are known. */
  readonly bookings?: Wish['bookings'];
  /** Asks what it costs by now: null, when it is what he has seen. */
  readonly look$?: Observable<NewPrice | null>;
  /** The customer's bank may have a question first. */
  readonly hasCardCheck: boolean;
  /** He has signed in for it: now his own tickets and prices count. `failure` says so. */
  readonly isVisitors?: boolean;
  /** Under which a failure is reported. */
  readonly tag: string;
  /** Null or nothing: it failed. */
  send(card: CardCheck): Observable<Booking | null>;
  success(): Words;
  failure(): Words;
  /** Where one finds what was booked. */
  leadsToTickets(booking: Pick<Booking, 'mobilityType'>): boolean;
}

/** Stands for a booking of which only its tickets tell. */
export const TICKETS: Booking = { id: 0, status: 'CONFIRMED', mobilityType: 'PUBLIC_TRANSPORT' };

export type OrderResult =
  | { readonly is: 'booked'; readonly booking: Booking | null }
  /** By an order before this one. This one wasn't sent. */
  | { readonly is: 'bookedBefore'; readonly brought: Brought }
  /** The customer has agreed to another one. This one wasn't sent. */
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
