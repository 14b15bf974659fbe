import type { DialogReference } from '../../core/dialog/dialogs';
import type { ZenMode } from '../../core/home-mode/zen-mode';
import type { DialogService } from '../../dialogs/dialog.service';

export interface MobilityFilterDialogData {
  /** Decides which group comes first. */
  readonly zenMode: ZenMode;
}

/** Whose offers the map shows. What is chosen there reaches the map by `MobilityTypeFilterService`. */
export function openMobilityFilter(
  dialogs: DialogService,
  data: MobilityFilterDialogData,
): DialogReference<void> | null {
  return dialogs.open('mobility-filter', { data, disableClose: false }, () =>
    import('./mobility-filter').then((m) => m.MobilityFilterComponent),
  );
}
