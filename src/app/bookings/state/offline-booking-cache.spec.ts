import { TestBed } from '@angular/core/testing';

import type { Booking } from '../../backend/bookings/booking';
import { LAST_RECENT_BOOKINGS_KEY, OfflineBookingCache } from './offline-booking-cache';

const CAR = {
  id: 1,
  mobilityType: 'CAR_SHARING',
  status: 'CONFIRMED',
  provider: { id: 3, name: 'Cloudboxx', interfaceType: 'CLOUDBOXX' },
  endLocalDateTime: '2026-12-28T18:00:00',
} as Booking;

it.each<[string, Partial<Booking>, boolean]>([
  ['a booked car', {}, true],
  ['a car that was returned early', { status: 'USED' }, false],
  ['a car from yesterday', { endLocalDateTime: '2026-12-27T18:00:00' }, false],
  ['a booking without a provider', { provider: null }, false],
])('knows whether a customer needs %s offline', (_, change, isNeeded) => {
  vi.useFakeTimers({ now: new Date('2026-12-28T10:00:00+01:00'), toFake: ['Date'] });
  const cache = TestBed.inject(OfflineBookingCache);
  cache.write(LAST_RECENT_BOOKINGS_KEY, 7, [{ ...CAR, ...change }]);
  expect([cache.hasCarWithKeyBox(7), cache.hasCarWithKeyBox(8)]).toEqual([isNeeded, false]);
});
