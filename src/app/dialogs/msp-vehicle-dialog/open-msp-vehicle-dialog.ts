import type {
  DamageGroup,
  FreeFloatingVehicle,
} from '../../backend/vehicles/free-floating-vehicle';
import { ConfirmDialogData, DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

export interface MspVehicleDialogData {
  /** Scooters and shared bikes are named by provider and model instead. */
  readonly title?: string;
  readonly text?: string;
  readonly textIsHTML?: boolean;
  /** The one that is about to be rented; none for other questions about a rental. */
  readonly vehicle?: FreeFloatingVehicle;
  /** With it the provider's terms must be agreed to. */
  readonly termsOfUseURL?: string | null;
  readonly damages?: readonly DamageGroup[];
  /** True unless said otherwise. */
  readonly showImage?: boolean;
  readonly imageURL?: string;
  readonly confirmText?: string;
  readonly abortText?: string;
  readonly showAbortButton?: boolean;
  readonly accountInfo?: ConfirmDialogData['accountInfo'];
}

/** The last question before a sharing vehicle is rented; closes with true when it was confirmed. */
export function openMspVehicleDialog(
  dialogs: DialogService,
  config: DialogConfig<MspVehicleDialogData>,
): DialogReference<boolean> | null {
  return dialogs.open('msp-vehicle-dialog', config, () =>
    import('./msp-vehicle-dialog').then((m) => m.MspVehicleDialogComponent),
  );
}
