import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

export interface LogpayDialogData {
  /** The texts have defaults, which fit every payment by credit card. */
  readonly title?: string;
  readonly primaryText?: string;
  readonly secondaryText?: string;
  readonly tertiaryText?: string;
  readonly textIsHTML?: boolean;
}

/**
 * Before the payment provider's own page checks a credit card and reserves money on it. Only true
 * means to go on.
 */
export function openLogpayDialog(
  dialogs: DialogService,
  config: DialogConfig<LogpayDialogData> = {},
): DialogReference<boolean> | null {
  return dialogs.open('logpay-dialog', config, () =>
    import('./logpay-dialog').then((m) => m.LogpayDialogComponent),
  );
}
