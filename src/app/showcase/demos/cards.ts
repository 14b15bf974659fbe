import { Component, signal } from '@angular/core';
import carIcon from '@material-symbols/svg-400/outlined/directions_car.svg';
import optionsIcon from '@material-symbols/svg-400/outlined/luggage.svg';
import taxiIcon from '@material-symbols/svg-400/outlined/local_taxi.svg';

import { Icon } from '../../ui-kit/icon/icon';
import { StatusInfoItemComponent } from '../../ui-kit/status-info-item/status-info-item';
import { TicketTemplateComponent } from '../../ui-kit/ticket-template/ticket-template';
import { TitleBar } from '../title-bar';

@Component({
  imports: [Icon, StatusInfoItemComponent, TicketTemplateComponent, TitleBar],
  template: `
    <app-title-bar>Cards, states</app-title-bar>
    <p>{{ result() }}</p>
    <app-ticket-template mobilityOrPlaceType="CAR_SHARING">
      <button type="button" class="link whole-card" (click)="result.set('Kleinwagen 214')">
        Kleinwagen 214
      </button>
      <p>Nordufer, Carport</p>
      <div below class="line">
        Bestätigt
        <button type="button" class="button primary small" (click)="result.set('Öffnen')">
          Öffnen
        </button>
      </div>
    </app-ticket-template>
    <app-ticket-template [publicTransport]="true">
      <strong>Monatskarte (Abo)</strong>
      <span below>Gültig bis 31.12.</span>
    </app-ticket-template>
    @for (type of types; track type) {
      <app-ticket-template [mobilityOrPlaceType]="type">
        <app-icon [svg]="icons.carIcon" />
        {{ type ?? 'Reise' }}
      </app-ticket-template>
    }
    <app-status-info-item
      border="none"
      label="Taxi Morlen"
      sublabel="Normales Taxi"
      statusText="Besetzt"
      statusClass="active"
      [icon]="{ svg: icons.taxiIcon }"
    />
    <app-status-info-item
      label="Bestelloptionen (optional)"
      sublabel="Rollstuhl, Begleithund und Gepäckstücke mit Übergröße"
      statusText="Bestätigt"
      statusClass="confirmed"
      [showsValue]="true"
      [icon]="{ svg: icons.optionsIcon }"
    />
    <app-status-info-item label="Tracking" statusText="Pausiert" statusClass="paused" />
    <app-status-info-item border="top-bottom" label="Nordufer 14" statusText="Offen" />
  `,
  styles: `
    .line {
      display: flex;
      align-items: center;
      justify-content: space-between;
    }
  `,
  host: { class: 'page' },
})
export default class CardsDemo {
  protected readonly result = signal('Noch nichts getippt');
  protected readonly icons = { carIcon, optionsIcon, taxiIcon };
  protected readonly types = ['BIKE_SHARING', 'SCOOTER', 'TAXI', 'BIKE_BOX', undefined];
}
