import { ConfirmDialogData, DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

export interface CiboDialogData {
  readonly title: string;
  /** The words around the stop's name. */
  readonly primaryText: string;
  readonly selectedStopName: string;
  readonly secondaryText: string;
  /** What it costs, or when that will be known. */
  readonly info: string;
  /** A check-out unless true. */
  readonly checkIn?: boolean;
  readonly textIsHTML?: boolean;
  readonly accountInfo?: ConfirmDialogData['accountInfo'];
}

/** The last question before a check-in or a check-out; only true means yes. */
export function openCiboDialog(
  dialogs: DialogService,
  config: DialogConfig<CiboDialogData>,
): DialogReference<boolean> | null {
  return dialogs.open('cibo-dialog', config, () =>
    import('./cibo-dialog').then((m) => m.CiboDialogComponent),
  );
}
