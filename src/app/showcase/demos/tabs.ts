import { Component, signal } from '@angular/core';
import { RouterLink } from '@angular/router';

import {
  ButtonToggleButtonComponent,
  ButtonToggleComponent,
} from '../../ui-kit/button-toggle/button-toggle';
import { TabComponent, TabsComponent } from '../../ui-kit/tabs/tabs';
import { TitleBar } from '../title-bar';

@Component({
  imports: [
    ButtonToggleButtonComponent,
    ButtonToggleComponent,
    RouterLink,
    TabComponent,
    TabsComponent,
    TitleBar,
  ],
  template: `
    <app-title-bar>Tabs and toggles</app-title-bar>
    <p>
      <app-button-toggle [activeIndex]="1" aria-label="Seiten">
        <app-button-toggle-button routerLink="/showcase/tabs" [queryParams]="{ page: 1 }">
          Ticketshop
        </app-button-toggle-button>
        <app-button-toggle-button routerLink="/showcase/tabs" [queryParams]="{ page: 2 }">
          tarvi Ticket
        </app-button-toggle-button>
        <app-button-toggle-button routerLink="/showcase/tabs" [queryParams]="{ page: 3 }">
          Tickets
        </app-button-toggle-button>
      </app-button-toggle>
    </p>
    <app-tabs [activeTabId]="activeTab()" (activeTabChange)="activeTab.set($event)">
      <app-tab id="stops" title="Haltestellen (8)">Acht Haltestellen</app-tab>
      <app-tab id="addresses" title="Adresse (10)">Zehn Adressen</app-tab>
      <app-tab id="sharing" title="Sharing (2)">Zwei Fahrzeuge</app-tab>
      <app-tab id="pois" title="POI" loading>Noch unterwegs</app-tab>
      <app-tab id="long" title="Sehenswürdigkeiten (0)">Keine</app-tab>
    </app-tabs>
    <p>Chosen: {{ activeTab() }}</p>
    <p>
      <app-button-toggle aria-label="Abfahrt oder Ankunft">
        <app-button-toggle-button [active]="false">Abfahrt</app-button-toggle-button>
        <app-button-toggle-button [active]="true">Ankunft</app-button-toggle-button>
      </app-button-toggle>
    </p>
  `,
  host: { class: 'page' },
})
export default class TabsDemo {
  protected readonly activeTab = signal<unknown>(undefined);
}
