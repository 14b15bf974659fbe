import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject } from '@angular/core';

import type { BookingOption } from '../../core/options/booking-option';
import { TextPipe } from '../../core/text/text.pipe';
import { BookingOptionsComponent } from '../../ui-kit/booking-options/booking-options';
import type { BookingOptionsDialogData } from './open-booking-options-dialog';

@Component({
  selector: 'app-booking-options-dialog',
  imports: [BookingOptionsComponent, TextPipe],
  template: `
    <h2 class="dialog-title" tabindex="-1">{{ data.title }}</h2>
    <app-booking-options
      #options
      [bookingOptions]="data.bookingOptions"
      [disabled]="data.disabled"
    />
    <div class="dialog-actions">
      <button
        type="button"
        class="button primary"
        (click)="dialog.close(options.selectedOptions())"
      >
        {{ 'CONFIRM_DIALOG_BUTTON_OKAY' | text: 'Ok' }}
      </button>
    </div>
  `,
})
export class BookingOptionsDialogComponent {
  protected readonly data = inject<BookingOptionsDialogData>(DIALOG_DATA);
  protected readonly dialog = inject<DialogRef<readonly BookingOption[]>>(DialogRef);
}
