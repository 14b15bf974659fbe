import { Component, computed, inject, input, output } from '@angular/core';

import { MatomoEvents } from '../../backend/analytics/matomo-events';
import { MatomoWrapperService } from '../../backend/analytics/matomo-wrapper.service';
import { Salutation } from '../../backend/profile/user-profile';
import { TextPipe } from '../../core/text/text.pipe';
import { FormSelectComponent } from '../../ui-kit/form-select/form-select';
import { SALUTATIONS, salutationText } from './salutations';

@Component({
  selector: 'app-gender-select',
  imports: [FormSelectComponent, TextPipe],
  template: `
    <app-form-select
      name="title"
      required
      [label]="'REGISTRATION_OVERLAY_PLACEHOLDER_TITLE' | text: 'Anrede'"
      [value]="selectedValue()"
      (valueChange)="selectedValueChange.emit($any($event))"
      (focusin)="trackEvent()"
    >
      <ng-container options-content>
        @for (gender of genders(); track gender.key) {
          <option [value]="gender.key">{{ gender.text }}</option>
        }
      </ng-container>
    </app-form-select>
  `,
})
export class GenderSelectComponent {
  private readonly matomo = inject(MatomoWrapperService);
  private readonly text = inject(TextPipe);

  readonly selectedValue = input('');
  readonly selectedValueChange = output<Salutation>();

  protected readonly genders = computed(() =>
    SALUTATIONS.map((key) => ({ key, text: salutationText(this.text, key) })),
  );

  protected trackEvent(): void {
    this.matomo.trackEventWithArgs(MatomoEvents.ACCOUNT_INPUT_SALUTATION);
  }
}
