import { TestBed } from '@angular/core/testing';

import type { Booking } from '../../backend/bookings/booking';
import { Sessions } from '../../backend/session/sessions';
import { JANA, JANA_AT_WORK, useBackend } from '../../backend/testing';
import { OfflineBookingCache } from './offline-booking-cache';
import { OtherAccountRide } from './other-account-ride.service';

const TAXI: Booking = {
  id: 1,
  status: 'CONFIRMED',
  mobilityType: 'TAXI',
  beginLocalDateTime: '2026-12-23T08:00:00',
};

it.each<[string, Partial<Booking>, RegExp]>([
  ['a taxi for tomorrow', {}, /^In Deinem Privatkonto .* gebucht: Morgen 08:00\./],
  ['a taxi that is due', { beginLocalDateTime: '2026-12-22T11:30:00' }, /gebucht: Heute 11:30\./],
  ['no cancelled taxi', { status: 'CANCELLED' }, /^$/],
  ['no taxi of this morning', { beginLocalDateTime: '2026-12-22T08:00:00' }, /^$/],
  ['no taxi without a time', { beginLocalDateTime: null }, /^$/],
  ['no bus', { mobilityType: 'ON_DEMAND' }, /^$/],
])('warns of %s only in the other account, before a taxi is ordered', (_, change, warning) => {
  vi.setSystemTime('2026-12-22T12:00');
  useBackend();
  TestBed.inject(Sessions).update(JANA);
  TestBed.inject(OfflineBookingCache).write('LAST_RECENT_BOOKINGS/', JANA.userId, [
    { ...TAXI, ...change },
  ]);
  const rides = TestBed.inject(OtherAccountRide);
  expect(rides.warning('TAXI')).toBe('');
  TestBed.inject(Sessions).update(JANA_AT_WORK);
  expect(rides.warning('TAXI')).toMatch(warning);
});
