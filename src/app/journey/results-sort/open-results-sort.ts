import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../../dialogs/dialog.service';

export interface JourneyResultsSortData {
  /** A `JourneySortKey`, or what an older app has stored. */
  readonly sortProperty: string;
}

/** By what the found journeys are ordered: closes with the choice, or with nothing when it was left. */
export function openJourneyResultsSort(
  dialogs: DialogService,
  config: DialogConfig<JourneyResultsSortData>,
): DialogReference<JourneyResultsSortData | ''> | null {
  return dialogs.open('journey-results-sort', { disableClose: false, ...config }, () =>
    import('./results-sort').then((m) => m.JourneyResultsSortComponent),
  );
}
