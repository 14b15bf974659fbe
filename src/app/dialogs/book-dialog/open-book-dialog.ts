import type { StationVehicle } from '../../backend/places/place-information';
import { ConfirmDialogData, DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

export interface BookDialogData {
  readonly header: string;
  readonly message: string;
  readonly textIsHTML?: boolean;
  readonly vehicle?: Pick<StationVehicle, 'engineType'>;
  /** Only cars are asked how far they will go, and only electric ones. */
  readonly isCarsharing?: boolean;
  /** The planned kilometres that the field starts with. */
  readonly distance?: number | null;
  readonly accountInfo?: ConfirmDialogData['accountInfo'];
}

export interface BookDialogResult {
  /** Kilometres; absent where nobody was asked. */
  readonly plannedDistance?: number;
}

/** The last question before a station's car is booked; closes with nothing when it was left. */
export function openDialogCarSharingBook(
  dialogs: DialogService,
  config: DialogConfig<BookDialogData>,
): DialogReference<BookDialogResult> | null {
  return dialogs.open('book-dialog', config, () =>
    import('./book-dialog').then((m) => m.BookDialogComponent),
  );
}
