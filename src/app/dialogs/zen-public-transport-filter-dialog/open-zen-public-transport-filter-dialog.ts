import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import type { LineDestinationFilter } from '../../departures/state/next-departures';
import { DialogService } from '../dialog.service';

export interface ZenPublicTransportFilterDialogData {
  readonly placeName: string;
  /** Of entries for the same line and destination the first one counts. */
  readonly lineDestinations: readonly LineDestinationFilter[];
}

/** Which lines of a stop the home screen shows: closes with all of them, or with nothing. */
export function openZenPublicTransportFilterDialog(
  dialogs: DialogService,
  config: DialogConfig<ZenPublicTransportFilterDialogData>,
): DialogReference<readonly LineDestinationFilter[]> | null {
  return dialogs.open('zen-public-transport-filter-dialog', config, () =>
    import('./zen-public-transport-filter-dialog').then(
      (m) => m.ZenPublicTransportFilterDialogComponent,
    ),
  );
}
