import { customer } from '../accounts/sessions.ts';
import type { Call, Route } from '../server/http.ts';

/** Nothing can be booked here yet. */
function currentBookings(call: Call): [] {
  customer(call);
  return [];
}

export const bookingRoutes: readonly Route[] = [
  ['GET', '/corvane/rest/bookings/customer/currentBookings', currentBookings],
];
