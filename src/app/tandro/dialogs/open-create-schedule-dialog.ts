import type { TandroCar, TandroScheduleDTO } from '../../backend/contracts/tandro.service';
import type { DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../../dialogs/dialog.service';
import type { TandroCalendarEvent } from '../state/calendar-entries';

export interface CreateScheduleDialogData {
  /** What is proposed, in epoch milliseconds. */
  readonly startTime: number;
  readonly endTime: number;
  readonly myCar: TandroCar | null;
  /** What is known of the days around it. */
  readonly entries?: readonly TandroCalendarEvent[];
}

/** Closes with the release, or with nothing when it was left. */
export function openCreateScheduleDialog(
  dialogs: DialogService,
  data: CreateScheduleDialogData,
): DialogReference<TandroScheduleDTO> | null {
  return dialogs.open('create-schedule-dialog', { disableClose: false, data }, () =>
    import('./create-schedule-dialog').then((m) => m.CreateScheduleDialogComponent),
  );
}
