import { Component, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import closeIcon from '@material-symbols/svg-400/outlined/close.svg';
import routeIcon from '@material-symbols/svg-400/outlined/directions-fill.svg';

import { BackButtonComponent } from '../../ui-kit/back-button/back-button';
import { Icon } from '../../ui-kit/icon/icon';
import { TitleBar } from '../title-bar';

@Component({
  imports: [BackButtonComponent, Icon, RouterLink, TitleBar],
  template: `
    <app-title-bar>Buttons</app-title-bar>
    <p class="buttons">
      <button type="button" class="button primary" (click)="taps.set(taps() + 1)">
        Fahrzeug buchen
      </button>
    </p>
    <p>Getippt: {{ taps() }}</p>
    <p class="buttons">
      <button type="button" class="button outline">Pausieren</button>
      <button type="button" class="button primary">Buchung beenden</button>
    </p>
    <p class="buttons">
      <button type="button" class="button outline">Servicegebietsinformationen</button>
      <button type="button" class="button primary">Kostenpflichtig weiterbuchen</button>
    </p>
    <p>
      <button type="button" class="button">Abbrechen</button>
      <button type="button" class="button primary small">Öffnen</button>
      <a class="button outline" routerLink="/showcase">
        <app-icon [svg]="icons.routeIcon" />
        Route
      </a>
      <button type="button" class="icon-button" aria-label="Schließen">
        <app-icon [svg]="icons.closeIcon" />
      </button>
      <button type="button" class="link">Nutzungsbedingungen</button>
    </p>
    <p>
      <button
        type="button"
        class="button outline"
        [attr.aria-pressed]="saved()"
        (click)="saved.set(!saved())"
      >
        Merken
      </button>
      <button type="button" class="button outline" aria-pressed="true" disabled>Merken</button>
    </p>
    <p class="buttons">
      <button type="button" class="button outline" disabled>Pausieren</button>
      <button type="button" class="button primary" disabled>Buchung beenden</button>
    </p>
    <p>
      <app-back-button textKey="SHARING_STATION_HEADER_BACK" defaultText="Zurück" />
      <app-back-button defaultText="Zurück zur Verkehrsmittelauswahl der Verbindungssuche" />
      <app-back-button />
    </p>
  `,
  host: { class: 'page' },
})
export default class ButtonsDemo {
  protected readonly taps = signal(0);
  protected readonly saved = signal(false);
  protected readonly icons = { closeIcon, routeIcon };
}
