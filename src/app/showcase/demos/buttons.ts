import { Component } from '@angular/core';

import { TitleBar } from '../../ui-kit/title-bar/title-bar';

@Component({
  imports: [TitleBar],
  template: `
    <app-title-bar>Buttons</app-title-bar>
    <p><button type="button" class="button primary">Fahrzeug buchen</button></p>
    <p><button type="button" class="button outline">Route</button></p>
    <p><button type="button" class="button">Abbrechen</button></p>
    <p><button type="button" class="button primary" disabled>Fahrzeug buchen</button></p>
    <p><button type="button" class="link">Nutzungsbedingungen</button></p>
  `,
  host: { class: 'page' },
})
export default class ButtonsDemo {}
