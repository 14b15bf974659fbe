// Whole journeys: a ticket, a bike and a called bus, booked as one thing.
import type { Booking, BookingMobilityType } from '../../src/app/backend/bookings/booking';
import type { Journey, JourneySegment } from '../../src/app/backend/journeys/journey';
import type { LocationDTO } from '../../src/app/backend/journeys/location-dto';
import type { Account } from '../accounts/accounts.ts';
import { customer } from '../accounts/sessions.ts';
import { hasLeft, isPartnersCar } from '../journeys/booking-method.ts';
import { fareOfJourney } from '../journeys/fare.ts';
import { invalid, Refusal, type Call, type Route } from '../server/http.ts';
import { localText } from '../state/local-time.ts';
import { issueRide } from '../tickets/kept-tickets.ts';
import { confirm, type CardCheck } from './card-check.ts';
import { addBooking, change, ownBooking, type Kept } from './kept.ts';
import { reserve } from './rentals.ts';

type JourneyOrder = Journey & CardCheck;

export const placeOf = ({ lat, lon, type, postCode, ...location }: LocationDTO) => ({
  ...location,
  name: location.name ?? '',
  placeType: type ?? ('ADDRESS' as const),
  latitude: lat,
  longitude: lon,
  postcode: postCode,
});

/** What of a journey is to be booked here: not its walks, and not the partner's cars. */
function partsOf(call: Call, { userId }: Account, segments: readonly JourneySegment[]) {
  const here = segments.filter((one) => !isPartnersCar(one));
  const fare = fareOfJourney(call.state, userId, here);
  const vehicles = here.filter(({ sharingVehicle }) => sharingVehicle);
  const vantros = here.filter(({ modalType }) => modalType === 'VANTRO');
  const types: BookingMobilityType[] = [
    ...(fare.price ? (['PUBLIC_TRANSPORT'] as const) : []),
    ...vehicles.map(({ modalType }) => modalType as BookingMobilityType),
    ...(vantros.length ? (['VANTRO'] as const) : []),
  ];
  return { fare, vehicles, vantros, types };
}

/** A called bus needs a mobile number: its driver calls when he doesn't find his passengers. */
export function checkPhone({ profile }: Account): void {
  if (!profile.contactDetailDTO?.mobilePhone) {
    throw new Refusal(409, 'VANTRO_USER_NO_MOBILE_PHONE');
  }
}

/** Bookings always tell expected times: the planned ones where nothing better is known. */
const withTimes = (segment: JourneySegment): JourneySegment => {
  const [startPrediction, endPrediction] = [segment.startPrediction, segment.endPrediction].map(
    (end) =>
      end && {
        ...end,
        estimatedDepartureTime: end.estimatedDepartureTime ?? end.scheduledDepartureTime,
        estimatedArrivalTime: end.estimatedArrivalTime ?? end.scheduledArrivalTime,
        estimatedDepartureLocalDateTime:
          end.estimatedDepartureLocalDateTime ?? end.scheduledDepartureLocalDateTime,
        estimatedArrivalLocalDateTime:
          end.estimatedArrivalLocalDateTime ?? end.scheduledArrivalLocalDateTime,
      },
  );
  return { ...segment, startPrediction, endPrediction };
};

function ordered(call: Call, account: Account, journey: Journey): Kept {
  const { startPlace, targetPlace, departureTime, arrivalTime, segments } = journey;
  const { fare, vantros, types } = partsOf(call, account, segments ?? []);
  if (!types.length || !startPlace || !targetPlace || !departureTime || !arrivalTime) {
    throw invalid('Nothing of this journey can be booked here');
  }
  if (hasLeft(call.state, segments!)) throw new Refusal(409, 'BOOKING_STARTDATE_IN_THE_PAST');
  if (vantros.length) checkPhone(account);
  return addBooking(call, account, {
    status: 'PLANNED',
    mobilityType: types.length > 1 ? 'COMBINED' : types[0],
    provider: { id: 10, name: 'MORLEN' },
    fromPlace: placeOf(startPlace),
    toPlace: placeOf(targetPlace),
    beginLocalDateTime: localText(new Date(departureTime)),
    endLocalDateTime: localText(new Date(arrivalTime)),
    ...(fare.price && { totalCharge: { price: fare.price, currencyCode: 'EUR' } }),
    relatedJourneyInfo: { ...journey, segments: segments!.map(withTimes) },
  });
}

const held = (call: Call, { sharingVehicle }: JourneySegment): Booking =>
  reserve(call, sharingVehicle?.providerName ?? '', sharingVehicle?.vehicleId ?? '').booking;

/** Vehicles first: when one is gone, nothing has been paid. */
function carriedOut(call: Call, account: Account, kept: Kept): Booking {
  const { segments, departureTime } = kept.booking.relatedJourneyInfo as Journey;
  const { fare, vehicles } = partsOf(call, account, segments!);
  let childrenBookings: Booking[];
  try {
    childrenBookings = vehicles.map((one) => held(call, one));
  } catch (error) {
    change(kept, { status: 'CANCELLED', cancellationDateTime: localText(call.state.now()) });
    throw error;
  }
  if (fare.price) {
    const ends = [fare.stops[0], fare.stops.at(-1)!];
    issueRide(call, account, fare.price, ends, new Date(departureTime!), fare.ticketName);
  }
  return change(kept, { childrenBookings });
}

/** A request with a booking's id goes on after the bank's page, or hears what has become of the booking. */
function book(call: Call): Booking {
  const account = customer(call);
  const { bookingId, payment3dSecureState, ...order } = (call.body ?? {}) as JourneyOrder;
  const { vehicles, types } = partsOf(call, account, order.segments ?? []);
  // A vehicle alone is an ordinary rental, whose card is checked when it is opened.
  if (bookingId == null && types.length === 1 && vehicles.length) return held(call, vehicles[0]);
  const kept = bookingId == null ? ordered(call, account, order) : ownBooking(call, bookingId);
  const { status } = kept.booking;
  if (status === 'EXPIRED') throw new Refusal(409, 'LOGPAY_VERIFY_PAYMENT_FAILED');
  if (status !== 'PLANNED') return kept.booking;
  const booking = confirm(call, kept, { ...order, payment3dSecureState });
  return booking.authorizationPageUrl ? booking : carriedOut(call, account, kept);
}

export const journeyBookingRoutes: readonly Route[] = [
  ['POST', '/corvane/rest/bookings/customer/journey', book],
];
