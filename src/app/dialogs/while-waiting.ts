import { defer, MonoTypeOperatorFunction, tap } from 'rxjs';

import type { LoadingDialogData } from '../core/dialog/dialogs';
import type { DialogService } from './dialog.service';

/**
 * Keeps the screen shut until the answer is there; what it leads to finds it open again. `tell` hears
 * when the waiting begins and ends.
 */
export function whileWaiting<T>(
  dialogs: DialogService,
  tell?: (waits: boolean) => void,
  data?: LoadingDialogData,
): MonoTypeOperatorFunction<T> {
  return (request$) =>
    defer(() => {
      let waits = true;
      // Stops only once: what comes after the answer may wait for something itself.
      const stop = () => {
        if (!waits) return;
        waits = false;
        dialogs.closeLoadingDialog();
        tell?.(false);
      };
      dialogs.openLoadingDialog({ data });
      tell?.(true);
      return request$.pipe(tap({ next: stop, error: stop, complete: stop, finalize: stop }));
    });
}
