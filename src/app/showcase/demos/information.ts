import { Component, signal } from '@angular/core';
import heartIcon from '@material-symbols/svg-400/outlined/favorite.svg';

import { AccountInfoComponent } from '../../ui-kit/account-info/account-info';
import { AdditionalInformationListComponent } from '../../ui-kit/additional-information/additional-information';
import { Icon } from '../../ui-kit/icon/icon';
import { InfoFieldComponent } from '../../ui-kit/info-field/info-field';
import { PlaceSelectionItemComponent } from '../../ui-kit/place-selection-item/place-selection-item';
import { TitleBar } from '../title-bar';

@Component({
  imports: [
    AccountInfoComponent,
    AdditionalInformationListComponent,
    Icon,
    InfoFieldComponent,
    PlaceSelectionItemComponent,
    TitleBar,
  ],
  template: `
    <app-title-bar>Notices, terms, places</app-title-bar>
    @for (place of places; track place.label) {
      <app-place-selection-item
        border="bottom"
        [label]="place.label"
        [sublabel]="place.sublabel"
        [distance]="place.distance"
        [status]="place.status"
        [iconPaths]="place.icons"
        (itemClicked)="selected.set(place.label)"
      >
        <button type="button" class="icon-button" [attr.aria-label]="'Favorit: ' + place.label">
          <app-icon [svg]="heartIcon" />
        </button>
      </app-place-selection-item>
    }
    <p>Gewählt: {{ selected() }}</p>

    <p>
      <app-info-field
        text="Für diese Fahrt ist ein ÖPNV-Ticket notwendig. Das Ticket können Sie im Ticketshop erwerben."
      />
    </p>
    <p>
      <app-info-field
        header="Abo hinterlegen"
        text="Sie besitzen bereits ein ÖPNV-Abo?"
        linkText="Hinterlegen"
        (linkClicked)="selected.set('Hinterlegen')"
      />
    </p>
    <p>
      <app-info-field
        text="Nur rote Gebiete sind gesperrt."
        linkText="Gebiete ansehen"
        link="https://beispiel.de"
      />
    </p>
    <app-info-field header="Ohne Text" linkText="Steht hier nichts" />

    <app-additional-information-list [additionalInformation]="terms" />
    <app-account-info accountType="BUSINESS" username="jana.lindemann@beispiel.de" />
  `,
  host: { class: 'page' },
})
export default class InformationDemo {
  protected readonly heartIcon = heartIcon;
  protected readonly selected = signal('');
  protected readonly places = [
    { label: 'Mühlenstraße', sublabel: 'Morlen, Altstadtring', distance: 180, icons: twoIcons },
    {
      label: 'Mühlenbach, Abzweig Kindertagesstättenverwaltungsgebäude',
      sublabel: 'Mühlenbach, Landstraße',
      distance: 12_300,
      icons: oneIcon,
    },
    {
      label: 'Brahmsgasse 12',
      sublabel: 'Morlen',
      distance: 950,
      status: 'Zuhause',
      icons: oneIcon,
    },
    { label: 'Parkhaus am Markt' },
  ];
  protected readonly terms = [
    { title: 'Gültigkeit', text: '120 Minuten ab Entwertung' },
    { title: 'Link zu Tarifbestimmung', text: 'https://beispiel.de/tarif', isLink: true },
  ];
}

const oneIcon = ['assets/icons/icon.svg'];
const twoIcons = [...oneIcon, '', ...oneIcon];
