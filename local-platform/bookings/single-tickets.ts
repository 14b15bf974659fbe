import type { Booking } from '../../src/app/backend/bookings/booking';
import type { PublicTransportBookingRequest } from '../../src/app/backend/bookings/booking-requests';
import { requireCustomer } from '../accounts/sessions.ts';
import { favoritePayMethod } from '../payment/payment.ts';
import { invalid, notFound, HttpError, type Call, type Route } from '../server/http.ts';
import { MINUTE } from '../state/durations.ts';
import { toLocalDateTime } from '../state/local-time.ts';
import { issueRideTicket } from '../tickets/stored-tickets.ts';
import { morlen } from '../town/index.ts';
import { fareBetween } from '../world/fares.ts';
import { sourceSystemId, spots } from '../world/spots.ts';
import { addBooking } from './stored-bookings.ts';

const VALIDITY = 90 * MINUTE;

function buy(call: Call): Booking {
  const account = requireCustomer(call);
  const request = (call.body ?? {}) as Partial<PublicTransportBookingRequest>;
  const { startStopId, endStopId, startLocalDateTime: begin } = request;
  if (!begin || Number.isNaN(Date.parse(begin))) throw invalid('"startLocalDateTime" is missing');
  const stopOf = (id?: string) => morlen().stops.find((stop) => sourceSystemId(stop) === id);
  const [from, to] = [stopOf(startStopId), stopOf(endStopId)];
  if (!from || !to || from === to) throw notFound();
  if (Date.parse(begin) < call.state.now().getTime() - MINUTE) {
    throw new HttpError(409, 'BOOKING_STARTDATE_IN_THE_PAST');
  }
  if (!favoritePayMethod(call, account)) throw new HttpError(409, 'PAYMENT_METHOD_NOT_SET');

  const { fareCode, price, ticketTypeId } = fareBetween(from, to);
  issueRideTicket(call, account, price, [from, to], new Date(begin));
  const { booking } = addBooking(call, account, {
    status: 'CONFIRMED',
    mobilityType: 'PUBLIC_TRANSPORT',
    provider: { id: 10, name: 'MORLEN' },
    bookingResource: `Einzelfahrt ${fareCode}`,
    bookingResourceId: ticketTypeId,
    fromPlace: spots().byId.get(Number(from.id))!.place,
    toPlace: spots().byId.get(Number(to.id))!.place,
    beginLocalDateTime: begin,
    endLocalDateTime: toLocalDateTime(new Date(Date.parse(begin) + VALIDITY)),
    totalCharge: { price, currencyCode: 'EUR' },
  });
  return booking;
}

export const singleTicketRoutes: readonly Route[] = [
  ['POST', '/corvane/rest/bookings/customer/publicTransport', buy],
];
