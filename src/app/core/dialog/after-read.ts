import { Observable, switchMap } from 'rxjs';

import type { DialogReference } from './dialogs';

/** Emits when a dialog closes that was really shown: one that could not be loaded closes, too. */
export function afterRead$<Result>(
  dialog: DialogReference<Result>,
): Observable<Result | undefined> {
  return dialog.afterOpened().pipe(switchMap(() => dialog.afterClosed()));
}
