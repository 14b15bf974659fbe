import { Observable, switchMap } from 'rxjs';

import type { DialogReference } from './dialogs';

/** Emits when somebody has closed what he has seen: a dialog that could not be loaded closes, too. */
export function afterRead$<Result>(
  dialog: DialogReference<Result>,
): Observable<Result | undefined> {
  return dialog.afterOpened().pipe(switchMap(() => dialog.afterClosed()));
}
