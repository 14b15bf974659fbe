import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

export interface AddPhoneNumberDialogData {
  /** Why it is needed; may hold HTML. */
  readonly text: string;
}

/** Only true means that the customer's profile has a mobile number now. */
export function openAddPhoneNumberDialog(
  dialogs: DialogService,
  config: DialogConfig<AddPhoneNumberDialogData>,
): DialogReference<boolean> | null {
  return dialogs.open('add-phone-number-dialog', config, () =>
    import('./add-phone-number-dialog').then((m) => m.AddPhoneNumberDialogComponent),
  );
}
