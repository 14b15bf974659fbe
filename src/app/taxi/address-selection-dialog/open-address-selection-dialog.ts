import type { LocationDTO } from '../../backend/journeys/location-dto';
import type { DialogReference } from '../../core/dialog/dialogs';
import type { DialogService } from '../../dialogs/dialog.service';

export interface TaxiAddressSelectionData {
  readonly type: 'startLocation' | 'endLocation';
  readonly title: string;
}

/** One of both, or both after a way that he has often taken. */
export interface TaxiAddressSelection {
  readonly start: LocationDTO | null;
  readonly end: LocationDTO | null;
}

export const openTaxiAddressSelectionDialog = (
  dialogs: DialogService,
  data: TaxiAddressSelectionData,
): DialogReference<TaxiAddressSelection> | null =>
  dialogs.open('taxi-address-selection-dialog', { data, disableClose: false }, () =>
    import('./address-selection-dialog').then((m) => m.TaxiAddressSelectionDialogComponent),
  );
