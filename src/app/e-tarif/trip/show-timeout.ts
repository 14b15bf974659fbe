import { DialogReference, DialogType } from '../../core/dialog/dialogs';
import type { TextPipe } from '../../core/text/text.pipe';
import type { DialogService } from '../../dialogs/dialog.service';

/** Shown if the check-in SDK doesn't respond. `state` is a sentence about the passenger's trip. */
export function showTimeout(
  dialogs: DialogService,
  text: TextPipe,
  state = '',
): DialogReference<unknown> | null {
  const advice = text.transform('CIBO_TIMEOUT_TEXT', 'Versuchen Sie es später erneut.');
  return dialogs.openAlertDialog({
    direct: true,
    data: {
      type: DialogType.ERROR,
      title: text.transform('CIBO_TIMEOUT', 'Timeout'),
      text: `${state} ${advice}`.trim(),
      okButtonText: text.transform('CLOSE', 'Schließen'),
    },
  });
}
