import type { DialogReference } from '../../core/dialog/dialogs';
import type { DialogService } from '../../dialogs/dialog.service';
import type { SelectedPlaces, PlaceSelectDialogData } from './place-select-dialog';

/** Closes with the selected place or route, or without a value if the user cancels. */
export function openPlaceSelectDialog(
  dialogs: DialogService,
  data: PlaceSelectDialogData,
): DialogReference<SelectedPlaces> | null {
  return dialogs.open('place-select-dialog', { data, disableClose: false }, () =>
    import('./place-select-dialog').then((m) => m.PlaceSelectDialogComponent),
  );
}
