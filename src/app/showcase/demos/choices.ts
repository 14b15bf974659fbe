import { Component, signal } from '@angular/core';

import { IconStatus } from '../../core/status/icon-status';
import { FormSelectComponent } from '../../ui-kit/form-select/form-select';
import { LabeledCheckboxComponent } from '../../ui-kit/labeled-checkbox/labeled-checkbox';
import { SlideToggleComponent } from '../../ui-kit/slide-toggle/slide-toggle';
import { StatusIconComponent } from '../../ui-kit/status-icon/status-icon';
import { TitleBar } from '../title-bar';

@Component({
  imports: [
    FormSelectComponent,
    LabeledCheckboxComponent,
    SlideToggleComponent,
    StatusIconComponent,
    TitleBar,
  ],
  template: `
    <app-title-bar>Checkboxes, switches, status icons</app-title-bar>
    <app-labeled-checkbox
      [(checked)]="agreed"
      label="Ich stimme den <a href='#/showcase'>Datenschutz- und Nutzungsbedingungen</a> zu."
    />
    <p>{{ agreed() ? 'Zugestimmt' : 'Nicht zugestimmt' }}</p>
    <app-labeled-checkbox
      label="Schwerbehindertenausweis vorhanden"
      iconPath="assets/icons/icon.svg"
      [iconSizePx]="24"
    />
    <app-labeled-checkbox label="E-Mail-Adresse bestätigt" [checked]="true" [disabled]="true" />
    <app-labeled-checkbox label="Führerschein bestätigt" [disabled]="true" />

    <p class="line">
      <app-slide-toggle label="Rad" [(checked)]="on" />
      <app-slide-toggle label="Auto" [checked]="true" />
      <app-slide-toggle label="Roller" [disabled]="true" />
      <app-slide-toggle label="Bus" [checked]="true" [disabled]="true" />
      {{ on() ? 'An' : 'Aus' }}
    </p>
    <app-form-select label="Anrede" [required]="true" (valueChange)="title.set($event)">
      <option options-content value="">Bitte wählen</option>
      <option options-content value="MRS">Frau</option>
      <option options-content value="MR">Herr</option>
      <span info-text-content>{{ title() }}</span>
      <span error-text-content>Bitte wähle eine Anrede.</span>
    </app-form-select>
    <app-form-select label="Land" [disabled]="true">
      <option options-content>Deutschland</option>
    </app-form-select>
    <p class="line">
      <input type="radio" class="radio" name="radio" aria-label="Abfahrt" checked />
      <input type="radio" class="radio" name="radio" aria-label="Ankunft" />
      <input type="radio" class="radio" name="radio" aria-label="Jetzt" disabled />
    </p>
    <p class="line">
      @for (status of states; track status) {
        <app-status-icon [status]="status" [title]="status" />
      }
    </p>
  `,
  styles: `
    .line {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 16px;
    }
  `,
  host: { class: 'page' },
})
export default class ChoicesDemo {
  protected readonly agreed = signal(false);
  protected readonly on = signal(true);
  protected readonly title = signal('');
  protected readonly states = Object.values(IconStatus);
}
