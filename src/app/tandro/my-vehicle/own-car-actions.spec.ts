import { TestBed } from '@angular/core/testing';

import type { Booking } from '../../backend/bookings/booking';
import { Sessions } from '../../backend/session/sessions';
import { JANA, useBackend } from '../../backend/testing';
import { SnackbarService } from '../../core/notice/snackbar.service';
import { FAKE_DIALOGS } from '../../dialogs/testing';
import { OwnCarActions } from './own-car-actions';

it.each([
  ['open', 'unlock', 'Auto geöffnet'],
  ['close', 'close', 'Auto geschlossen'],
] as const)('can %s the own car even if the response is empty', (actionId, path, notice) => {
  const { backend, dialogs } = useBackend(FAKE_DIALOGS);
  TestBed.inject(Sessions).update(JANA);
  const booking: Booking = { id: 5, status: 'CONFIRMED', mobilityType: 'CAR_SHARING' };
  TestBed.inject(OwnCarActions)[actionId](booking);
  dialogs.close(true);
  backend.expectOne(({ url }) => url.endsWith(`customer/${path}/5`)).flush(null);
  expect(TestBed.inject(SnackbarService).shown()?.text).toBe(notice);
  expect(dialogs.messages).toHaveLength(1);
});
