import { inject, Injectable } from '@angular/core';
import { map, MonoTypeOperatorFunction, Observable, of, tap } from 'rxjs';

import { randomUuid } from '../../backend/journeys/journey-request.service';
import type { Ticket } from '../../backend/tickets/ticket';
import { TicketService } from '../../backend/tickets/ticket.service';
import { AccountScope } from '../../core/account/account-scope';
import { isDecided } from '../../core/run/run';
import { LocalStorageService } from '../../core/storage/local-storage.service';
import { LAST_RECENT_TICKETS_KEY, OfflineTicketCache } from './offline-ticket-cache';

const KEY = 'TICKET_ORDERS_WITHOUT_ANSWER';
/** By then every ticket has turned up, and the next purchase is a new wish. */
const LONGEST_DOUBT = 10 * 60_000;
/** The clocks of device and platform differ. */
const SLACK = 60_000;

export interface Wish {
  /** What is ordered, as text: the same for the same wish. */
  readonly text: string;
  /** Of the ticket that comes; null where nobody knows it beforehand. */
  readonly ticketName: string | null;
  /** A ride of this ticket is validated, and nothing is bought. */
  readonly ticketId?: number;
  /** What is booked with or without a ticket, and by what its booking is known. */
  readonly ride?: OrderedRide;
  /** The ids of the tickets that were there before; else those of the last list are taken. */
  readonly before?: readonly number[];
}

export interface OrderedRide {
  /** Local times. */
  readonly begins: readonly string[];
  readonly vehicleIds: readonly string[];
  /** The ids of the bookings that were there before. */
  readonly before: readonly number[];
}

interface OpenOrder extends Omit<Wish, 'before'> {
  /** Null: a visitor's, who has signed in for it. */
  readonly userId: number | null;
  readonly orderId: string;
  /** When it went out, in epoch milliseconds. */
  readonly since: number;
  /** The ids of the tickets that were there before, or of this ticket's rides. */
  readonly before: readonly (number | string)[];
}

function isFrom(order: OpenOrder, ticket: Ticket): boolean {
  const isNew = (id: number | string, created: Ticket['creationDate']) =>
    new Date(created ?? 0).getTime() > order.since - SLACK && !order.before?.includes(id);
  const { id, name, creationDate, validations } = ticket;
  if (order.ticketId !== undefined) {
    const hasNewRide = validations?.some((ride) => isNew(ride.validationId, ride.creationDate));
    return id === order.ticketId && !!hasNewRide;
  }
  const isNamed = order.ticketName === null || name === order.ticketName;
  return isNamed && isNew(id, creationDate ?? validations?.[0]?.creationDate);
}

/**
 * Orders of which nobody knows how they ended: for all that sells or validates tickets, so that nobody
 * buys twice or uses up a second ride.
 * Kept on the device, since the app may be closed while one waits.
 */
@Injectable({ providedIn: 'root' })
export class OpenOrders {
  private readonly account = inject(AccountScope);
  private readonly copies = inject(OfflineTicketCache);
  private readonly storage = inject(LocalStorageService);
  private readonly tickets = inject(TicketService);
  /** Where the device takes nothing more. */
  private unstored: readonly OpenOrder[] | null = null;

  /** After an order without an answer the tickets are looked at first: those that it has brought. */
  soldBefore$(): Observable<readonly Ticket[]> {
    return this.broughtBy$(this.own().filter((order) => order.ticketId === undefined));
  }

  /** The same for a ride: the ticket, when the last validation has arrived after all. */
  validatedBefore$(ticketId: number): Observable<readonly Ticket[]> {
    return this.broughtBy$(this.own().filter((order) => order.ticketId === ticketId));
  }

  /** The rides that were ordered without an answer. */
  openRides(): readonly { readonly orderId: string; readonly ride: OrderedRide }[] {
    return this.own().flatMap(({ orderId, ride }) => (ride ? [{ orderId, ride }] : []));
  }

  /** The same for the same wish as long as its order has no answer: the platform then knows it. */
  idFor(wish: Wish): string {
    const open = this.own().find(({ text }) => text === wish.text);
    if (open) return open.orderId;
    const orderId = randomUuid();
    const userId = this.account.userId();
    const before = wish.before ?? this.idsBefore(wish);
    const order = { ...wish, userId, orderId, since: Date.now(), before };
    this.keep([...this.all(), order]);
    return orderId;
  }

  /** An order is open until an answer tells what was done. */
  untilTold<T>(orderId: string, tells: (answer: T) => boolean): MonoTypeOperatorFunction<T> {
    return tap({
      next: (answer) => tells(answer) && this.close(orderId),
      error: (error: unknown) => isDecided(error) && this.close(orderId),
    });
  }

  close(orderId: string): void {
    this.keep(this.all().filter((order) => order.orderId !== orderId));
  }

  private broughtBy$(orders: readonly OpenOrder[]): Observable<readonly Ticket[]> {
    if (!orders.length) return of([]);
    return this.tickets.getRecentTickets(true).pipe(
      map((answer) =>
        orders.flatMap((order) => {
          const tickets = (answer?.dtos ?? []).filter((ticket) => isFrom(order, ticket));
          if (tickets.length) this.close(order.orderId);
          return tickets;
        }),
      ),
    );
  }

  /** Who is signed out may be the one who has ordered: he will say it when he buys again. */
  private own(): readonly OpenOrder[] {
    const userId = this.account.userId();
    return this.all().filter(
      (order) => order.userId === userId || order.userId === null || userId === null,
    );
  }

  private all(): readonly OpenOrder[] {
    const all = this.unstored ?? this.storage.getParsedItem<readonly OpenOrder[]>(KEY);
    const isOpen = (order: OpenOrder) => Math.abs(Date.now() - order?.since) < LONGEST_DOUBT;
    return Array.isArray(all) ? (all as readonly OpenOrder[]).filter(isOpen) : [];
  }

  private keep(orders: readonly OpenOrder[]): void {
    this.unstored = this.storage.trySetItem(KEY, JSON.stringify(orders)) ? null : orders;
  }

  private idsBefore({ ticketId }: Wish): OpenOrder['before'] {
    const userId = this.account.userId();
    const tickets = userId === null ? null : this.copies.read(LAST_RECENT_TICKETS_KEY, userId);
    if (ticketId === undefined) return (tickets ?? []).map(({ id }) => id);
    const rides = tickets?.find(({ id }) => id === ticketId)?.validations;
    return (rides ?? []).map(({ validationId }) => validationId);
  }
}
