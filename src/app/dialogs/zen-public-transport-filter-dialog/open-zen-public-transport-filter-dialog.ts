import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

/** A line in one direction, and whether the stop shows it. */
export interface LineDestination {
  readonly lineName: string;
  readonly destinationText: string;
  readonly selected: boolean;
}

export interface ZenPublicTransportFilterDialogData {
  readonly placeName: string;
  /** Of entries for the same line and destination the first one counts. */
  readonly lineDestinations: readonly LineDestination[];
}

/** Which lines of a stop the home screen shows: closes with all of them, or with nothing. */
export function openZenPublicTransportFilterDialog(
  dialogs: DialogService,
  config: DialogConfig<ZenPublicTransportFilterDialogData>,
): DialogReference<readonly LineDestination[]> | null {
  return dialogs.open('zen-public-transport-filter-dialog', config, () =>
    import('./zen-public-transport-filter-dialog').then(
      (m) => m.ZenPublicTransportFilterDialogComponent,
    ),
  );
}
