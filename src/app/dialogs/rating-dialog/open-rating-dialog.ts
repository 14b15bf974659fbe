import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../dialog.service';

/** Asks how many stars the app deserves, and goes on from there by itself. */
export function openRatingDialog(
  dialogs: DialogService,
  config: DialogConfig<object> = {},
): DialogReference<true> | null {
  return dialogs.open('rating-dialog', config, () =>
    import('./rating-dialog').then((m) => m.RatingDialogComponent),
  );
}
