import { Observable, switchMap } from 'rxjs';

import type { DialogReference } from './dialogs';

/** Emits when the dialog has closed, unless it could not be loaded and was never shown. */
export function afterDismissed$<Result>(
  dialog: DialogReference<Result>,
): Observable<Result | undefined> {
  return dialog.afterOpened().pipe(switchMap(() => dialog.afterClosed()));
}
