import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

export interface BookAndUnlockDialogData {
  /** HTML */
  readonly text: string;
  /** What the field starts with. */
  readonly pin?: string | null;
}

export interface BookAndUnlockDialogResult {
  readonly pin: string;
}

/** Asks for the access card's PIN before a station's bike is unlocked; '' when it was left. */
export function openBookAndUnlockDialog(
  dialogs: DialogService,
  config: DialogConfig<BookAndUnlockDialogData>,
): DialogReference<BookAndUnlockDialogResult | ''> | null {
  return dialogs.open('book-unlock-dialog', config, () =>
    import('./book-and-unlock-dialog').then((m) => m.BookAndUnlockDialogComponent),
  );
}
