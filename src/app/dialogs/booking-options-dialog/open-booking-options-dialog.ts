import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import type { BookingOption } from '../../core/options/booking-option';
import { DialogService } from '../dialog.service';

export interface BookingOptionsDialogData {
  readonly title: string;
  readonly bookingOptions: readonly BookingOption[];
  /** The options can only be read. */
  readonly disabled?: boolean;
}

/** Closes with all options as they were chosen, or with nothing when it was left. */
export function openBookingOptionsDialog(
  dialogs: DialogService,
  config: DialogConfig<BookingOptionsDialogData>,
): DialogReference<readonly BookingOption[]> | null {
  return dialogs.open('booking-options-dialog', config, () =>
    import('./booking-options-dialog').then((m) => m.BookingOptionsDialogComponent),
  );
}
