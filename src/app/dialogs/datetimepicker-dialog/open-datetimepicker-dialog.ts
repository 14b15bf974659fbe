import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import type { DateTimeSelectionResult } from '../../ui-kit/date-time/date-time-selection';
import { DialogService } from '../dialog.service';

export interface DatetimepickerDialogData {
  readonly title?: string;
  readonly date?: Date;
  readonly isStartTime?: boolean;
  readonly minDate?: Date;
  readonly maxDate?: Date;
  /** Lets choose between departure and arrival; the chosen one stands in place of the title. */
  readonly selectArrivalOrDeparture?: boolean;
}

/** Closes with what was chosen, or with nothing when it was left. */
export function openDatetimepickerDialog(
  dialogs: DialogService,
  config: DialogConfig<DatetimepickerDialogData>,
): DialogReference<DateTimeSelectionResult> | null {
  return dialogs.open('datetime-picker-dialog', config, () =>
    import('./datetimepicker-dialog').then((m) => m.DatetimepickerDialogComponent),
  );
}
