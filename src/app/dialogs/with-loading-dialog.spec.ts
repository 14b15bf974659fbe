import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { useBackend } from '../backend/testing';
import { DialogService } from './dialog.service';
import { FAKE_DIALOGS } from './testing';
import { withLoadingDialog } from './with-loading-dialog';

it('withLoadingDialog unblocks the screen before it emits, and leaves later loading dialogs open', () => {
  const { dialogs } = useBackend(FAKE_DIALOGS);
  const response$ = new Subject<void>();
  const states: boolean[] = [];
  response$.pipe(withLoadingDialog(TestBed.inject(DialogService))).subscribe(() => {
    states.push(dialogs.isLoading);
    dialogs.openLoadingDialog();
  });
  states.push(dialogs.isLoading);
  response$.next();
  response$.complete();
  expect([...states, dialogs.isLoading]).toEqual([true, false, true]);
});
