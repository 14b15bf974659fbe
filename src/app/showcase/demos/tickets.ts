import { Component } from '@angular/core';

import type { Ticket, TicketValidation } from '../../backend/tickets/ticket';
import { HOUR } from '../../core/time/durations';
import { SubscriptionInfoPanelComponent } from '../../tickets/ticket-card/subscription-info-panel';
import { TicketPublicTransportComponent } from '../../tickets/ticket-card/ticket-public-transport';
import { TitleBar } from '../title-bar';

function card(
  displayName: string,
  hours: number | null,
  overrides: Partial<Ticket & TicketValidation> = {},
): { ticket: Ticket; validation: TicketValidation | null } {
  const now = Date.now();
  const validation: TicketValidation = {
    validationId: displayName,
    creationDate: now,
    validFrom: now + ((hours ?? 0) - 1) * HOUR,
    validTo: now + ((hours ?? 0) + 1) * HOUR,
    fromPlace: 'Nordufer, Morlen',
    toPlace: 'Kreuzfeld, Bahnhof',
    ...overrides,
  };
  const ticket: Ticket = {
    id: 1,
    name: displayName,
    displayName,
    maxNumberOfValidations: 1,
    validations: hours === null ? [] : [validation],
    totalCharge: { price: 2.8, currencyCode: 'EUR' },
    ...overrides,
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
  `,
  host: { class: 'page' },
})
export default class TicketsDemo {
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
}
