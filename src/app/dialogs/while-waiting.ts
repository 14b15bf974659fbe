import { MonoTypeOperatorFunction, tap } from 'rxjs';

import type { DialogService } from './dialog.service';

/** Keeps the screen shut until the answer is there; what it leads to finds it open again. */
export function whileWaiting<T>(dialogs: DialogService): MonoTypeOperatorFunction<T> {
  const stop = () => dialogs.closeLoadingDialog();
  return tap({
    subscribe: () => dialogs.openLoadingDialog(),
    next: stop,
    error: stop,
    complete: stop,
  });
}
