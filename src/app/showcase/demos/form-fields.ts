import { Component, signal } from '@angular/core';

import { FormInputComponent } from '../../ui-kit/form-input/form-input';
import { FormEmailInputComponent } from '../../ui-kit/form-text-input/form-email-input';
import { FormTextInputComponent } from '../../ui-kit/form-text-input/form-text-input';
import { TextInputComponent } from '../../ui-kit/text-input/text-input';
import { TitleBar } from '../title-bar';

@Component({
  imports: [
    FormEmailInputComponent,
    FormInputComponent,
    FormTextInputComponent,
    TextInputComponent,
    TitleBar,
  ],
  templateUrl: './form-fields.html',
  styles: `
    .search {
      margin-block: 16px;
    }
  `,
  host: { class: 'page' },
})
export default class FormFieldsDemo {
  protected readonly search = signal('mühl');
  protected readonly reports = signal<readonly string[]>([]);

  protected report(name: string, value: unknown): void {
    this.reports.update((reports) => [`${name}: ${JSON.stringify(value)}`, ...reports].slice(0, 6));
  }
}
