import { Component, signal } from '@angular/core';
import clockIcon from '@material-symbols/svg-400/outlined/schedule.svg';
import heartIcon from '@material-symbols/svg-400/outlined/favorite.svg';
import licenseIcon from '@material-symbols/svg-400/outlined/id_card.svg';
import peopleIcon from '@material-symbols/svg-400/outlined/group.svg';
import taxiIcon from '@material-symbols/svg-400/outlined/local_taxi.svg';

import { LabeledSelectionItemComponent } from '../../ui-kit/labeled-selection-item/labeled-selection-item';
import {
  LabeledSelectionListComponent,
  LabeledSelectionListItem,
} from '../../ui-kit/labeled-selection-list/labeled-selection-list';
import { TitleBar } from '../title-bar';

@Component({
  imports: [LabeledSelectionItemComponent, LabeledSelectionListComponent, TitleBar],
  template: `
    <app-title-bar>Rows</app-title-bar>
    <p>{{ result() }}</p>
    <div class="rows">
      <app-labeled-selection-item
        label="Favoriten"
        link="/showcase"
        [icon]="{ svg: icons.heartIcon }"
      />
      <app-labeled-selection-item label="Coupons" link="/showcase" [disabled]="true" />
      <app-labeled-selection-item
        label="Führerschein"
        [icon]="{ svg: icons.licenseIcon }"
        [required]="true"
        (itemClicked)="result.set('Führerschein')"
      />
      <app-labeled-selection-item
        label="Mastercard"
        sublabel="5412 **** **** 4821 09/27"
        iconSize="x-large"
        [icon]="{ path: 'assets/icons/icon.svg' }"
        [status]="{ status: 'favorite', title: 'Favorisiert' }"
        [errorLabel]="error()"
        (itemClicked)="result.set('Mastercard')"
      />
      <app-labeled-selection-item
        label="Taxityp + Bestelloptionen"
        sublabel="Normales Taxi"
        [icon]="{ svg: icons.taxiIcon }"
        [showsValue]="true"
        [errorLabel]="error()"
        (itemClicked)="error.set(error() ? undefined : 'Bitte wähle einen Taxityp.')"
      />
      <app-labeled-selection-item
        label="Tarif"
        [errorLabel]="error()"
        (itemClicked)="error.set(error() ? undefined : 'Bitte wähle einen Tarif.')"
      />
      <app-labeled-selection-item
        label="Kindertagesstättenverwaltungsgebäudebesichtigung"
        sublabel="Gesperrt, bis die Zahlungsmethode hinterlegt ist"
        [icon]="{ svg: icons.clockIcon }"
        [disabled]="true"
      />
      <app-labeled-selection-item label="Nutzungsbedingungen" externalLink="https://beispiel.de" />
      <app-labeled-selection-item
        label="Gewählt"
        [hasSubmenu]="false"
        [selected]="true"
        [rightIcon]="{ svg: icons.clockIcon }"
      />
      <app-labeled-selection-item label="Nur zu lesen" [hasSubmenu]="false" [clickable]="false" />
      @for (disabled of [false, true]; track disabled) {
        <app-labeled-selection-item
          type="toggleable"
          label="Rad"
          [disabled]="disabled"
          [selected]="true"
          (toggleChange)="result.set('Rad ' + $event)"
        />
        <app-labeled-selection-item
          type="selectable"
          label="Rollstuhl"
          [disabled]="disabled"
          [selected]="true"
          (selectionChange)="result.set('Rollstuhl ' + $event)"
        />
      }
      <app-labeled-selection-item
        type="countable"
        label="Anzahl Erwachsene"
        [icon]="{ svg: icons.peopleIcon }"
        [hasSubmenu]="false"
        [counterConfig]="{ value: 2, min: 1, max: 4, srConfig }"
        (counterChange)="result.set('Erwachsene ' + $event)"
      />
      <app-labeled-selection-item
        type="expandable"
        expandedLabel="Weitere Informationen einblenden"
        collapsedLabel="Weitere Informationen ausblenden"
      >
        <p>Gültig im Stadtgebiet Morlen.</p>
      </app-labeled-selection-item>
    </div>
    <hr class="band" />
    <h2 class="section-title">Tickets</h2>
    <app-labeled-selection-list
      [items]="tickets"
      (handleSelectItem)="result.set($event.label ?? '')"
      (counterValueChange)="result.set($event.item.label + ' ' + $event.value)"
    />
  `,
  host: { class: 'page' },
})
export default class RowsDemo {
  protected readonly result = signal('Noch nichts getippt');
  protected readonly error = signal<string | undefined>(undefined);
  protected readonly icons = { clockIcon, heartIcon, licenseIcon, peopleIcon, taxiIcon };
  protected readonly srConfig = {
    adding: 'Plus ein Erwachsener',
    removing: 'Minus ein Erwachsener',
    text: 'Erwachsener ausgewählt',
    textPlural: 'Erwachsene ausgewählt',
  };
  protected readonly tickets: readonly LabeledSelectionListItem[] = [
    {
      id: 0,
      type: 'radio',
      clickable: true,
      label: 'Einzelticket Stadt',
      subLabel: '2,80 €',
      expandedLabel: 'Weitere Informationen anzeigen',
      collapsedLabel: 'Weitere Informationen ausblenden',
      additionalInformation: [{ title: 'Gültigkeit', text: '120 Minuten ab Entwertung' }],
    },
    { id: 1, type: 'radio', clickable: true, label: 'Einzelticket Region', subLabel: '3,80 €' },
    { id: 2, type: 'radio', clickable: true, label: '4er-Ticket Stadt', disabled: true },
    {
      id: 3,
      type: 'countable',
      clickable: true,
      label: 'Kinderticket',
      subLabel: '1,40 €',
      counterConfig: { value: 0, min: 0, step: 1, srConfig: this.srConfig },
    },
  ];
}
