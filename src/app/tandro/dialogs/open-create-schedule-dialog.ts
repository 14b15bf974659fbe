import type { TandroCar, TandroScheduleDTO } from '../../backend/contracts/tandro.service';
import type { DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../../dialogs/dialog.service';

export interface CreateScheduleDialogData {
  /** What is proposed, in epoch milliseconds. */
  readonly startTime: number;
  readonly endTime: number;
  readonly myCar: TandroCar | null;
  /** The release that was entered before, and why it came to nothing. */
  readonly refused?: { readonly schedule: TandroScheduleDTO; readonly reason: string };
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
