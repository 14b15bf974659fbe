import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { Component, inject } from '@angular/core';

import { TextPipe } from '../../core/text/text.pipe';
import { DialogText } from '../dialog-text/dialog-text';
import type { LogpayDialogData } from './open-logpay-dialog';

@Component({
  selector: 'app-logpay-dialog',
  imports: [DialogText, TextPipe],
  template: `
    <h2 id="logpay-dialog-title" class="dialog-title" tabindex="-1">
      {{ data.title ?? ('LOGPAY_3D_SECURE_DIALOG_TITLE' | text: '3D Secure') }}
    </h2>
    <app-dialog-text
      [isHTML]="data.textIsHTML"
      [text]="
        data.primaryText ??
        ('LOGPAY_3D_SECURE_DIALOG_PRIMARY_TEXT'
          | text: 'Wir müssen zunächst prüfen, ob deine Kreditkarte 3D Secure unterstützt.')
      "
    />
    <app-dialog-text
      [isHTML]="data.textIsHTML"
      [text]="
        data.secondaryText ??
        ('LOGPAY_3D_SECURE_DIALOG_SECONDY_TEXT'
          | text
            : 'Zusätzlich wird ein Geldbetrag auf deiner Kreditkarte reserviert. Damit können wir prüfen, ob deine Kreditkarte die Kosten deiner Buchung decken kann.')
      "
    />
    <app-dialog-text
      [isHTML]="data.textIsHTML"
      [text]="
        data.tertiaryText ??
        ('LOGPAY_3D_SECURE_DIALOG_TERTIARY_TEXT'
          | text: 'Im Anschluss deiner Buchung werden nur die tatsächlichen Kosten abgebucht.')
      "
    />
    <div class="dialog-actions">
      <button type="button" class="button text" (click)="dialog.close(false)">
        {{ 'LOGPAY_3D_SECURE_DIALOG_BUTTON_ABORT' | text: 'Abbrechen' }}
      </button>
      <button type="button" class="button primary" (click)="dialog.close(true)">
        {{ 'LOGPAY_3D_SECURE_DIALOG_BUTTON_CHECK_IN' | text: 'Weiter' }}
      </button>
    </div>
  `,
  styles: `
    app-dialog-text + app-dialog-text {
      margin-block-start: 12px;
    }
  `,
})
export class LogpayDialogComponent {
  protected readonly data = inject<LogpayDialogData>(DIALOG_DATA);
  protected readonly dialog = inject<DialogRef<boolean>>(DialogRef);
}
