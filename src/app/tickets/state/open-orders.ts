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
}

interface OpenOrder extends Wish {
  /** Null: a visitor's, who has signed in for it. */
  readonly userId: number | null;
  readonly orderId: string;
  /** When it went out, in epoch milliseconds. */
  readonly since: number;
  /** The ids of the tickets that were there before. */
  readonly before: readonly number[];
}

function isFrom(order: OpenOrder, { id, name, creationDate, validations }: Ticket): boolean {
  const created = new Date(creationDate ?? validations?.[0]?.creationDate ?? 0).getTime();
  const isNamed = order.ticketName === null || name === order.ticketName;
  return isNamed && created > order.since - SLACK && !order.before?.includes(id);
}

/**
 * Orders of which nobody knows how they ended: for all that sells tickets, so that nobody buys twice.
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
    const orders = this.own();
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

  /** The same for the same wish as long as its order has no answer: the platform then knows it. */
  idFor(wish: Wish): string {
    const open = this.own().find(({ text }) => text === wish.text);
    if (open) return open.orderId;
    const orderId = randomUuid();
    const userId = this.account.userId();
    const order = { ...wish, userId, orderId, since: Date.now(), before: this.ticketIds() };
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

  private ticketIds(): readonly number[] {
    const userId = this.account.userId();
    const tickets = userId === null ? null : this.copies.read(LAST_RECENT_TICKETS_KEY, userId);
    return (tickets ?? []).map(({ id }) => id);
  }
}
