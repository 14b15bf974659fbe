import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import type { Ticket, TicketValidation } from '../../backend/tickets/ticket';
import { TicketShopService } from '../../backend/tickets/ticket-shop.service';
import type { TicketType } from '../../backend/tickets/ticket-type';
import { TicketOrders } from '../../tickets/orders/ticket-orders.service';
import { SubscriptionInfoPanelComponent } from '../../tickets/ticket-card/subscription-info-panel';
import { TicketPublicTransportComponent } from '../../tickets/ticket-card/ticket-public-transport';
import { TitleBar } from '../title-bar';

const HOUR = 3_600_000;

function card(
  displayName: string,
  hours: number | null,
  more: Partial<Ticket & TicketValidation> = {},
): { ticket: Ticket; validation: TicketValidation | null } {
  const now = Date.now();
  const validation: TicketValidation = {
    validationId: displayName,
    creationDate: now,
    validFrom: now + ((hours ?? 0) - 1) * HOUR,
    validTo: now + ((hours ?? 0) + 1) * HOUR,
    fromPlace: 'Nordufer, Morlen',
    toPlace: 'Kreuzfeld, Bahnhof',
    ...more,
  };
  const ticket: Ticket = {
    id: 1,
    name: displayName,
    displayName,
    maxNumberOfValidations: 1,
    validations: hours === null ? [] : [validation],
    totalCharge: { price: 2.8, currencyCode: 'EUR' },
    ...more,
  };
  return { ticket, validation: hours === null ? null : validation };
}

@Component({
  imports: [SubscriptionInfoPanelComponent, TicketPublicTransportComponent, TitleBar],
  template: `
    <app-title-bar>Tickets</app-title-bar>
    @for (card of cards; track $index) {
      <app-ticket-public-transport [ticket]="card.ticket" [validation]="card.validation" />
    }
    @for (type of panels; track type) {
      <app-subscription-info-panel [type]="type" text='Das "Monatskarte" Abo läuft.' />
    }
    <p>{{ told() }}</p>
    <button type="button" class="button outline" (click)="buy()">Tagesticket kaufen</button>
  `,
  host: { class: 'page' },
})
export default class TicketsDemo {
  private readonly orders = inject(TicketOrders);
  private readonly shop = inject(TicketShopService);

  protected readonly cards = [
    card('Einzelticket Stadt', 0, { userType: 'CHILD' }),
    card('Einzelticket Stadt', 3),
    card('Einzelticket Stadt', -3),
    card('Einzelticket Stadt', 0, { cancelled: true }),
    card('Verbundübergreifendes Anschlussfahrtberechtigungsticket', 0),
    card('Seenland-Abo', null, { subscription: true, subscriptionPresale: true, pricelevel: 'A' }),
    card('Einzelticket Stadt', null),
    card('4er-Ticket Stadt', null, { maxNumberOfValidations: 4, userType: 'OTHER' }),
    card('Alter Fahrschein', null, { expirationDate: '2025-12-03T08:05:00' }),
  ];
  protected readonly panels = ['active', 'ordered', 'canceled'] as const;
  protected readonly told = signal('Noch nichts gekauft');
  private type: TicketType | undefined;

  constructor() {
    this.orders.ended$
      .pipe(takeUntilDestroyed())
      .subscribe((end) => this.told.set(JSON.stringify(end.end)));
    this.shop
      .getTickets()
      .pipe(takeUntilDestroyed())
      .subscribe((types) => {
        this.type = types.find(({ ticketName }) => ticketName === 'Tagesticket');
      });
  }

  protected buy(): void {
    if (!this.type) return;
    const request = {
      ticketName: this.type.ticketName,
      ...{ numAdults: 1, numChildren: 0, numOther: 0, noValidation: false },
      ...{ startArea: null, destinationArea: null, stopId: null, stopName: null },
      ...{ sourceSystemId: null, departureLocalDateTime: null, tariffAreas: null },
      pricelevel: this.type.pricelevel ?? null,
    };
    this.orders.buy({ type: this.type, request });
  }
}
