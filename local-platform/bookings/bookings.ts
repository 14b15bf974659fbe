import type { Booking } from '../../src/app/backend/bookings/booking';
import type {
  BookingChangeRequest,
  SharingBookingRequest,
  VehicleFeedback,
} from '../../src/app/backend/bookings/booking-requests';
import { customer } from '../accounts/sessions.ts';
import { companyPage, escapeHtml } from '../pages/page.ts';
import { invalid, notFound, Refusal, Reply, type Call, type Route } from '../server/http.ts';
import { localText } from '../state/local-time.ts';
import { remembers } from '../state/platform-state.ts';
import { takenTimes } from '../world/calendar.ts';
import { listOf, numberOf } from '../world/area.ts';
import { spots } from '../world/spots.ts';
import { hasCars, vehiclesOf } from '../world/station-vehicles.ts';
import { confirm } from './card-check.ts';
import { addBooking, bookingsOf, change, isCurrent, ownBooking, type Kept } from './kept.ts';
import { EARLY, isCar, lock, open } from './locks.ts';
import { cancel, finish, reserve, unlock } from './rentals.ts';

const SHORTEST = 60; // minutes that a car can be had

/** Without taxis and journeys that are not ordered yet: first the customer's bank has to agree. */
const own = (call: Call): Kept[] => {
  const { userId } = customer(call);
  return bookingsOf(call.state).filter(
    ({ userId: owner, booking: { mobilityType, status, relatedJourneyInfo } }) =>
      owner === userId &&
      !(status === 'PLANNED' && (mobilityType === 'TAXI' || relatedJourneyInfo)),
  );
};

/** The oldest first, unless asked otherwise. */
function page(call: Call): Booking[] {
  const { query, state } = call;
  const [mode, [provider]] = [query.get('mode'), listOf(call, 'provider')];
  const since = localText(new Date(state.now().getTime() - 864e5));
  const isRecent = ({ status, endLocalDateTime }: Booking) =>
    !['CANCELLED', 'EXPIRED'].includes(status) && (endLocalDateTime ?? since) >= since;
  const isCancelled = ({ status, cancellationDateTime }: Booking) =>
    status === 'CANCELLED' && String(cancellationDateTime ?? '') >= since;
  const fits = (booking: Booking) => {
    if (mode === 'ALL') return true;
    return isRecent(booking) || (mode === 'RECENT_CANCELLED' && isCancelled(booking));
  };
  if (!['ALL', 'RECENT', 'RECENT_CANCELLED'].includes(mode ?? '')) throw invalid('which "mode"?');
  const found = own(call)
    .map(({ booking }) => booking)
    .filter(fits)
    .filter((one) => !provider || one.provider?.name === provider)
    .filter(
      (one) => !query.has('excludePublicTransport') || one.mobilityType !== 'PUBLIC_TRANSPORT',
    )
    .sort((a, b) => (a.beginLocalDateTime ?? '').localeCompare(b.beginLocalDateTime ?? ''));
  if (query.get('descending') === 'true') found.reverse();
  const offset = numberOf(call, 'offset', 0);
  return found.slice(offset, offset + numberOf(call, 'maxResults', 100));
}

function checkWindow(call: Call, vehicleId: string, begin: string, end: string, self?: Booking) {
  const [from, to, now] = [Date.parse(begin), Date.parse(end), call.state.now().getTime()];
  if (!(from < to)) throw new Refusal(400, 'BOOKING_STARTDATE_AFTER_ENDDATE');
  if (to - from < SHORTEST * 60_000) {
    throw new Refusal(409, 'BOOKING_PERIOD_TOO_SHORT', String(SHORTEST));
  }
  if (!self && from < now - EARLY) throw new Refusal(409, 'BOOKING_STARTDATE_IN_THE_PAST');
  const others = takenTimes(call.state, vehicleId, from, to).filter(
    ({ booking }) => !self || booking?.id !== self.id,
  );
  if (others.length) throw new Refusal(409, 'VEHICLE_ALREADY_BOOKED_AT_THIS_TIME');
}

function bookCar(call: Call, request: SharingBookingRequest): Booking {
  const account = customer(call);
  if (request.bookingId != null) {
    return confirm(call, ownBooking(call, request.bookingId), request);
  }
  const spot = spots().byId.get(Number(request.fromPlace));
  const vehicle =
    spot?.station &&
    hasCars(spot.station) &&
    vehiclesOf(spot.station, call.state.now()).find(({ id }) => id === request.vehicleId);
  if (!vehicle) throw notFound();
  const { startLocalDateTime: begin, endLocalDateTime: end } = request;
  if (!begin || !end) throw invalid('"startLocalDateTime" and "endLocalDateTime" are missing');
  checkWindow(call, vehicle.id, begin, end);
  const kept = addBooking(call, account, {
    status: 'CONFIRMED',
    mobilityType: 'CAR_SHARING',
    provider: { id: 31, name: vehicle.providerName },
    bookingResource: vehicle.vehicleName,
    bookingResourceId: vehicle.id,
    fromPlace: spot.place,
    beginLocalDateTime: begin,
    endLocalDateTime: end,
    electricVehicle: vehicle.vehicleClassDTO?.electric,
    plannedDistance: request.plannedDistance,
    predictedRange: vehicle.latestRange,
  });
  return confirm(call, kept, request);
}

const requestOf = ({ body }: Call) => (body ?? {}) as SharingBookingRequest;

function create(call: Call): Booking {
  const request = requestOf(call);
  return request.mobilityType === 'CAR_SHARING'
    ? bookCar(call, request)
    : reserve(call, request.provider ?? '', request.vehicleId ?? '').booking;
}

function bookAndUnlock(call: Call): Booking {
  const request = requestOf(call);
  const { cards } = customer(call);
  if (request.cardPin && !cards.some(({ cardPIN }) => cardPIN === request.cardPin)) {
    throw new Refusal(409, 'INVALID_CARD_PIN');
  }
  const kept =
    request.bookingId == null
      ? reserve(call, request.provider ?? '', request.vehicleId ?? '')
      : ownBooking(call, request.bookingId);
  return unlock(call, kept, request);
}

function edit(call: Call, kept: Kept): Booking {
  const { newStartLocalDateTime: begin, newEndLocalDateTime: end } = (call.body ??
    {}) as Partial<BookingChangeRequest>;
  if (!isCar(kept) || !isCurrent(kept)) throw new Refusal(409, 'IXSI_BOOKING_CHANGE_NOT_POSSIBLE');
  if (!begin || !end)
    throw invalid('"newStartLocalDateTime" and "newEndLocalDateTime" are missing');
  checkWindow(call, kept.booking.bookingResourceId!, begin, end, kept.booking);
  return change(kept, { beginLocalDateTime: begin, endLocalDateTime: end });
}

function calendarFile({ booking }: Kept): Reply {
  const time = (text?: string | null) => (text ?? '').replace(/[-:]/g, '');
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Morlen//Buchungen//DE',
    'BEGIN:VEVENT',
    `UID:${booking.id}@morlen.example`,
    `DTSTART:${time(booking.beginLocalDateTime)}`,
    `DTEND:${time(booking.endLocalDateTime ?? booking.beginLocalDateTime)}`,
    `SUMMARY:${booking.bookingResource ?? booking.mobilityType}`,
    `LOCATION:${booking.fromPlace?.name ?? ''}`,
    'END:VEVENT',
    'END:VCALENDAR',
  ];
  return new Reply(`${lines.join('\r\n')}\r\n`, { 'content-type': 'text/calendar' });
}

const FEEDBACK = '/corvane/rest/vehiclefeedback';
const feedbackOf = remembers(() => new Map<number, VehicleFeedback>());

/** Once a booking. */
function giveFeedback(call: Call): VehicleFeedback {
  const feedback = (call.body ?? {}) as VehicleFeedback;
  const { id } = ownBooking(call, feedback.bookingId).booking;
  const known = feedbackOf(call.state);
  if (known.has(id)) throw new Refusal(409, 'FEEDBACK_NOT_POSSIBLE_FOR_BOOKING');
  known.set(id, { ...feedback, id });
  return known.get(id)!;
}

/** Does it to the booking that the path names. */
const to =
  (action: (call: Call, kept: Kept) => unknown) =>
  (call: Call): unknown =>
    action(call, ownBooking(call, call.params['id']));

const CUSTOMER = '/corvane/rest/bookings/customer';

export const bookingRoutes: readonly Route[] = [
  ['GET', CUSTOMER, page],
  ['POST', CUSTOMER, create],
  ['POST', `${CUSTOMER}/bookAndUnlock`, bookAndUnlock],
  [
    'GET',
    `${CUSTOMER}/currentBookings`,
    (call) =>
      own(call)
        .filter(isCurrent)
        .map(({ booking }) => booking),
  ],
  ['GET', `${CUSTOMER}/:id`, to((_, { booking }) => booking)],
  ['PUT', `${CUSTOMER}/:id`, to(edit)],
  ['DELETE', `${CUSTOMER}/:id`, to(cancel)],
  ['GET', `${CUSTOMER}/:id/ical`, to((_, kept) => calendarFile(kept))],
  ['PUT', `${CUSTOMER}/unlock/:id`, to(open)],
  [
    'PUT',
    `${CUSTOMER}/setCostAssignment/:id`,
    to(
      ({ body }, kept) =>
        void change(kept, { costAssignment: typeof body === 'string' ? body : null }),
    ),
  ],
  ['PUT', `${CUSTOMER}/lock/:id`, to(lock)],
  ['PUT', `${CUSTOMER}/close/:id`, to(finish)],
  [
    'GET',
    '/corvane/rest/invoices/booking/:id',
    to(
      ({ origin }, { booking }) =>
        new Reply(`${origin}/pages/invoice/${booking.id}`, { 'content-type': 'text/plain' }),
    ),
  ],
  [
    'GET',
    '/pages/invoice/:id',
    ({ params }) =>
      companyPage('LogPay Morlen', '#5b2a86', `<h1>Rechnung ${escapeHtml(params['id'])}</h1>`),
  ],
  ['GET', FEEDBACK, ({ state, query }) => feedbackOf(state).get(Number(query.get('bookingId')))],
  ['POST', FEEDBACK, giveFeedback],
];
