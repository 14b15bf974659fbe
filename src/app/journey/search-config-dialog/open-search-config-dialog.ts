import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../../dialogs/dialog.service';

export interface JourneySearchConfigDialogData {
  /** Only journeys that somebody in a wheelchair can make. */
  readonly isAccessible: boolean;
  /** Minutes at the destination, for a shared car. */
  readonly lengthOfStay: number;
}

/** Closes with the new settings, or with nothing when it was left. */
export function openJourneySearchConfigDialog(
  dialogs: DialogService,
  config: DialogConfig<JourneySearchConfigDialogData>,
): DialogReference<JourneySearchConfigDialogData> | null {
  return dialogs.open('journey-search-config-dialog', { disableClose: false, ...config }, () =>
    import('./search-config-dialog').then((m) => m.JourneySearchConfigDialogComponent),
  );
}
