import { EMPTY, filter, map, Observable } from 'rxjs';

import type { TaxiProperty } from '../../backend/taxi/taxi';
import type { DialogReference } from '../../core/dialog/dialogs';
import type { DialogService } from '../../dialogs/dialog.service';

export interface TaxiPropertySelectionData {
  readonly title: string;
  readonly properties: readonly TaxiProperty[];
  readonly selected: readonly TaxiProperty[];
  readonly isMultiselect: boolean;
  /** Excludes all others, and is chosen when none of them is. */
  readonly defaultPropertyId?: string;
}

/** Closes with what is chosen then, or with nothing when it was left. */
const openTaxiPropertySelectionDialog = (
  dialogs: DialogService,
  data: TaxiPropertySelectionData,
): DialogReference<readonly TaxiProperty[]> | null =>
  dialogs.open('taxi-property-selection-dialog', { data, disableClose: false }, () =>
    import('./property-selection-dialog').then((m) => m.TaxiPropertySelectionDialogComponent),
  );

/** Offers what most take before all others, and chooses that when nothing else is chosen. */
export function chooseTaxiProperties$(
  dialogs: DialogService,
  usual: TaxiProperty,
  { properties, selected, ...data }: TaxiPropertySelectionData,
): Observable<readonly TaxiProperty[]> {
  const dialog = openTaxiPropertySelectionDialog(dialogs, {
    ...data,
    properties: [usual, ...properties],
    selected: selected.length ? selected : [usual],
    defaultPropertyId: usual.id,
  });
  return (dialog?.afterClosed() ?? EMPTY).pipe(
    filter((chosen) => !!chosen),
    map((chosen) => chosen.filter(({ id }) => id !== usual.id)),
  );
}
