import { ConfirmDialogData, DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

export interface CiboCheckoutDialogData {
  readonly title: string;
  readonly text: string;
  readonly textIsHTML?: boolean;
  /** True unless said otherwise. */
  readonly showAbortButton?: boolean | null;
  readonly abortText?: string;
  readonly confirmText?: string;
  /** Any text brings the button that leads to `routerLink`. */
  readonly navigateText?: string;
  readonly routerLink?: readonly unknown[] | string;
  readonly matomoEvents?: ConfirmDialogData['matomoEvents'];
  /** Called before the dialog closes. */
  readonly onConfirmClick?: () => void;
}

/** Tells how a trip of the e-tariff ended. */
export function openCheckoutDialog(
  dialogs: DialogService,
  config: DialogConfig<CiboCheckoutDialogData>,
): DialogReference<boolean> | null {
  return dialogs.open('cibo-checkout-dialog', config, () =>
    import('./cibo-checkout-dialog').then((m) => m.CiboCheckoutDialogComponent),
  );
}
