import type { MobilityPointFilterEntry } from '../../backend/places/mobility-point-filter';
import type { Place } from '../../backend/places/place';
import type { StopPrediction } from '../../backend/places/place-information';
import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

type Departure = {
  readonly stopPrediction: Pick<StopPrediction, 'lineName' | 'destinationText' | 'mobilityType'>;
};

export interface FilterPublicTransportDialogData {
  readonly place: Pick<Place, 'name' | 'placeType' | 'otherMobilityTypes'>;
  readonly departures?: readonly Departure[] | null;
  /** None, and an empty list, mean that every line is shown. */
  readonly filters?: readonly MobilityPointFilterEntry[] | null;
}

/** Which lines of a stop are shown: closes with its data and the new `filters`, or with ''. */
export function openFilterPublicTransportDialog(
  dialogs: DialogService,
  config: DialogConfig<FilterPublicTransportDialogData>,
): DialogReference<FilterPublicTransportDialogData | ''> | null {
  return dialogs.open('filter-public-transport-dialog', config, () =>
    import('./filter-public-transport-dialog').then((m) => m.FilterPublicTransportDialogComponent),
  );
}
