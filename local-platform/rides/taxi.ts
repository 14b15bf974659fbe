import type { LocationDTO } from '../../src/app/backend/journeys/location-dto';
import type {
  TaxiOrderRequest,
  TaxiProperties,
  TaxiRouteEstimation,
  TaxiRouteEstimationRequest,
  TaxiStatus,
} from '../../src/app/backend/taxi/taxi';
import type { Booking } from '../../src/app/backend/bookings/booking';
import { customer } from '../accounts/sessions.ts';
import { confirm } from '../bookings/card-check.ts';
import { addBooking, change, ownBooking, type Kept } from '../bookings/kept.ts';
import { invalid, Refusal, type Call, type Route } from '../server/http.ts';
import { localText } from '../state/local-time.ts';
import { lengthOf } from '../town/geometry.ts';
import { fromLngLat } from '../town/index.ts';
import { addressNear } from '../world/spots.ts';
import { wayBetween } from '../world/ways.ts';

const PROPERTIES: TaxiProperties = {
  taxitypes: [
    { id: '1', name: 'Großraumtaxi', description: 'Bis zu acht Personen' },
    { id: '2', name: 'Kombi', description: 'Für viel Gepäck' },
  ],
  orderOptions: [
    { id: '11', name: 'Kindersitz' },
    { id: '12', name: 'Kartenzahlung' },
    { id: '13', name: 'Haustier' },
  ],
  multiselect: true,
};

const completed = (location: LocationDTO): LocationDTO => {
  const address = addressNear(fromLngLat(location.lon, location.lat))!.place;
  const { street, number, postcode: postCode, city } = address;
  return { ...location, street, number, postCode, city, country: 'Deutschland', countryCode: 'DE' };
};

function estimate({ startLocation, endLocation }: TaxiRouteEstimationRequest): TaxiRouteEstimation {
  if (!startLocation || !endLocation) {
    throw invalid('"startLocation" and "endLocation" are missing');
  }
  const [from, to] = [startLocation, endLocation].map(({ lat, lon }) => fromLngLat(lon, lat));
  const way = wayBetween(from, to);
  if (!way) throw new Refusal(409, 'TAXI_SERVICE_NOT_AVAILABLE_FOR_POSTCODE');
  const km = lengthOf(way) / 1_000;
  return {
    durationInMinutes: Math.ceil(2 + km * 2.2),
    price: Math.round((4.5 + km * 2.4) * 10) / 10,
    lengthInKm: Math.round(km * 10) / 10,
    completedStartLocation: completed(startLocation),
    completedEndLocation: completed(endLocation),
  };
}

function order(call: Call): Booking {
  const request = (call.body ?? {}) as TaxiOrderRequest;
  const kept =
    request.bookingId == null ? ordered(call, request) : ownBooking(call, request.bookingId);
  const { payment3dSecureFailedUrl: payment3dSecureFailureUrl } = request;
  return confirm(call, kept, { ...request, payment3dSecureFailureUrl });
}

function ordered(call: Call, request: TaxiOrderRequest): Kept {
  const taxiRouteEstimation = estimate(request);
  const place = ({ lat, lon, name }: LocationDTO) => {
    const address = addressNear(fromLngLat(lon, lat))!.place;
    return { ...address, name: name || address.name };
  };
  const begin = new Date(request.orderTime ?? call.state.now().getTime() + 8 * 60_000);
  return addBooking(call, customer(call), {
    status: 'PLANNED',
    mobilityType: 'TAXI',
    provider: { id: 81, name: 'TAXI MORLEN' },
    fromPlace: place(request.startLocation),
    toPlace: place(request.endLocation),
    beginLocalDateTime: localText(begin),
    taxiProperties: request.taxiProperties,
    taxiRouteEstimation,
  });
}

/** Comes at the ordered time, waits two minutes and drives as long as it said. */
function status(call: Call): TaxiStatus {
  const kept = ownBooking(call, call.params['id']);
  const { beginLocalDateTime, taxiRouteEstimation, status: booked } = kept.booking;
  const minutes = (call.state.now().getTime() - Date.parse(beginLocalDateTime!)) / 60_000;
  const lasts = 2 + (taxiRouteEstimation?.durationInMinutes ?? 0);
  const now =
    minutes < 0 ? 'ACCEPTED' : minutes < 2 ? 'ARRIVAL' : minutes < lasts ? 'OCCUPIED' : 'COMPLETED';
  if (now === 'COMPLETED' && booked === 'CONFIRMED') change(kept, { status: 'COMPLETED' });
  return {
    taxiId: '17',
    status: booked === 'CANCELLED' ? 'CANCELLED' : now,
    licencePlate: 'MOR-TX 17',
    minutesToArrival: Math.max(0, Math.ceil(-minutes)),
  };
}

function cancel(call: Call): void {
  const kept = ownBooking(call, call.params['id']);
  if (!['ACCEPTED', 'ARRIVAL'].includes(status(call).status)) {
    throw new Refusal(409, 'BOOKING_TOO_LATE_FOR_CANCEL');
  }
  change(kept, { status: 'CANCELLED', cancellationDateTime: localText(call.state.now()) });
}

const TAXI = '/corvane/rest/taxi';

export const taxiRoutes: readonly Route[] = [
  ['GET', `${TAXI}/properties`, () => PROPERTIES],
  [
    'POST',
    `${TAXI}/routeEstimation`,
    ({ body }) => estimate((body ?? {}) as TaxiRouteEstimationRequest),
  ],
  ['POST', `${TAXI}/order`, order],
  ['GET', `${TAXI}/status/:id`, status],
  ['DELETE', `${TAXI}/:id`, cancel],
];
