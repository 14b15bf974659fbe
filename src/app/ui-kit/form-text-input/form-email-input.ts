import { booleanAttribute, Component, input, output } from '@angular/core';

import { TextPipe } from '../../core/text/text.pipe';
import { Required } from '../form-field/form-field';
import { FormTextInputComponent } from './form-text-input';

/** A text field for an e-mail address, with its own label and error text. */
@Component({
  selector: 'app-form-email-input',
  imports: [FormTextInputComponent, TextPipe],
  template: `
    <app-form-text-input
      type="email"
      [value]="value()"
      [label]="label() || ('EMAIL_ADDRESS' | text: 'E-Mail Adresse')"
      [name]="name()"
      [readonly]="readonly()"
      [disabled]="disabled()"
      [required]="required()"
      [showValidationIndicator]="showValidationIndicator()"
      [autocomplete]="autocomplete()"
      [errorText]="
        errorText() ||
        ('EMAIL_INPUT_VALIDATION_ERROR' | text: 'Bitte geben Sie eine valide E-Mail Adresse an.')
      "
      [infoText]="infoText()"
      [debounceChangeMS]="debounceChangeMS()"
      [validity]="validity()"
      (validityChange)="validityChange.emit($event)"
      (valueChange)="valueChange.emit($event)"
    />
  `,
})
export class FormEmailInputComponent {
  readonly value = input<string | null>();
  readonly label = input<string | null>();
  readonly name = input('formInputName');
  readonly readonly = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly required = input<Required>(false);
  readonly showValidationIndicator = input(false, { transform: booleanAttribute });
  readonly autocomplete = input<string>();
  readonly errorText = input<string | null>();
  readonly infoText = input<string | null>();
  readonly debounceChangeMS = input<number>();
  readonly validity = input<boolean | null>();

  readonly valueChange = output<string>();
  readonly validityChange = output<boolean>();
}
