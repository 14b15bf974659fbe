import { Component, signal } from '@angular/core';

import { FormPasswordInputComponent } from '../../login/password/form-password-input';
import { PasswordHintComponent } from '../../login/password/password-hint';
import { TitleBar } from '../title-bar';

@Component({
  imports: [FormPasswordInputComponent, PasswordHintComponent, TitleBar],
  template: `
    <app-title-bar>Passwords</app-title-bar>
    <app-form-password-input
      label="Neues Passwort"
      required
      [minLength]="6"
      [maxLength]="20"
      containsLowerCase
      containsUpperCase
      containsNumbers
      containsSpecialChars
      (valueChange)="password.set($event)"
      (validityChange)="isValid.set($event)"
    />
    <p role="status">{{ isValid() ? 'Gut' : 'Noch nicht gut' }}</p>
    <app-form-password-input label="Gesperrt" disabled disabledText="Erst die Adresse bestätigen" />
    <app-password-hint [password]="password()" />
  `,
  host: { class: 'page' },
})
export default class PasswordsDemo {
  protected readonly password = signal('');
  protected readonly isValid = signal(false);
}
