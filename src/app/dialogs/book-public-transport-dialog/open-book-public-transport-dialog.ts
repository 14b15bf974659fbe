import type { RidePrice } from '../../backend/places/ride-price';
import { ConfirmDialogData, DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

export interface BookPublicTransportDialogData {
  /** Where the ride starts: the stop's `sourceSystemId`. */
  readonly sourceSystemId: string;
  /** Where it ends: a later stop of the same trip. */
  readonly stopID: string;
  readonly lineName: string;
  /** Epoch milliseconds. */
  readonly departureTime: number;
  readonly placeName: string;
  readonly toName: string;
  readonly accountInfo?: ConfirmDialogData['accountInfo'];
}

/** Tells the price of a ride and asks whether to buy the ticket. Closes with what was agreed to. */
export function openBookPublicTransportDialog(
  dialogs: DialogService,
  config: DialogConfig<BookPublicTransportDialogData>,
): DialogReference<RidePrice | null> | null {
  return dialogs.open('book-public-transport-dialog', config, () =>
    import('./book-public-transport-dialog').then((m) => m.BookPublicTransportDialogComponent),
  );
}
