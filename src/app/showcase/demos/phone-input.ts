import { Component, signal } from '@angular/core';

import { FormInputErrorComponent } from '../../ui-kit/form-input/form-input-error';
import { PhoneInputComponent } from '../../ui-kit/phone-input/phone-input';
import { PhoneInputValue } from '../../ui-kit/phone-input/phone-number';
import { TitleBar } from '../title-bar';

@Component({
  imports: [FormInputErrorComponent, PhoneInputComponent, TitleBar],
  template: `
    <app-title-bar>Phone input</app-title-bar>
    <app-phone-input
      label="Mobiltelefonnummer"
      [required]="true"
      [preferredCountries]="['de', 'nl', 'be']"
      [value]="value()"
      (valueChange)="value.set($event)"
    >
      <app-form-input-error error-text-content errorText="Diese Nummer ist unvollständig." />
    </app-phone-input>
    <p role="status">{{ value()?.e164Number }}</p>
    <app-phone-input label="Gespeichert" value="+436641234567" />
    <app-phone-input label="Gesperrt" value="+4915123456789" disabled />
  `,
  host: { class: 'page' },
})
export default class PhoneInputDemo {
  protected readonly value = signal<PhoneInputValue | null>(null);
}
