import { randomInt } from 'node:crypto';

import type { Booking, BookingStatus } from '../../src/app/backend/bookings/booking';
import type { JourneyPrediction } from '../../src/app/backend/journeys/journey';
import type { LocationDTO } from '../../src/app/backend/journeys/location-dto';
import type { OnDemandRide, OnDemandRideRequest } from '../../src/app/backend/on-demand/on-demand';
import { accountsOf, type Account } from '../accounts/accounts.ts';
import { customer } from '../accounts/sessions.ts';
import { addBooking } from '../bookings/kept.ts';
import { invalid, notFound, Refusal, type Call, type Route } from '../server/http.ts';
import { localText } from '../state/local-time.ts';
import { remembers, type PlatformState } from '../state/platform-state.ts';
import { along, distance, lengthOf, type Point } from '../town/geometry.ts';
import { inside } from '../town/ground/polygon.ts';
import { fromLngLat, morlen, type OnDemandArea } from '../town/index.ts';
import { addressNear, position } from '../world/spots.ts';
import { geometryOf, wayBetween } from '../world/ways.ts';
import { areaOf, detailsOf, providerOf } from './on-demand-providers.ts';

const SEARCHING = 4_000;
const HELD = 2 * 60_000;
const METRES_A_SECOND = 8;
const SHORTEST = 400;

interface Ride {
  readonly id: string;
  readonly userId: number;
  readonly area: OnDemandArea;
  readonly request: OnDemandRideRequest;
  readonly way: readonly Point[];
  readonly asked: number;
  readonly departure: number;
  readonly arrival: number;
  readonly code: string;
  booked: boolean;
  cancelled: boolean;
}

const ridesOf = remembers(() => new Map<string, Ride>());

const pointOf = ({ lat, lon }: LocationDTO): Point => fromLngLat(lon, lat);

function request(call: Call): OnDemandRide {
  const { userId } = customer(call);
  const wish = (call.body ?? {}) as OnDemandRideRequest;
  const area = morlen().zones.onDemand.find((one) => providerOf(one).id === wish.providerId);
  if (!area) throw notFound();
  if (!wish.origin || !wish.destination || !wish.timeInMillis) {
    throw invalid('"origin", "destination" and "timeInMillis" must be there');
  }
  const [from, to] = [pointOf(wish.origin), pointOf(wish.destination)];
  if (![from, to].every((point) => inside(area.area, point))) {
    throw new Refusal(409, 'ON_DEMAND_ONE_OF_LOCATIONS_IS_OUTSIDE_OF_SERVICE_ZONE');
  }
  if (distance(from, to) < SHORTEST) throw new Refusal(409, 'RIDE_DISTANCE_TOO_SHORT');
  return recordOf(call.state, plan(call.state, userId, area, wish));
}

function plan(
  state: PlatformState,
  userId: number,
  area: OnDemandArea,
  wish: OnDemandRideRequest,
  soonest = 7 * 60_000,
): Ride {
  const way = wayBetween(pointOf(wish.origin), pointOf(wish.destination));
  if (!way) throw new Refusal(409, 'ROUTING_FAILED');
  const asked = state.now().getTime();
  const lasts = (lengthOf(way) / METRES_A_SECOND) * 1_000;
  const wished = wish.departure ? wish.timeInMillis : wish.timeInMillis - lasts;
  const departure = Math.max(wished, asked + soonest);
  const ride: Ride = {
    id: `${area.provider}-${asked.toString(36)}-${ridesOf(state).size}`,
    userId,
    area,
    request: wish,
    way,
    asked,
    departure,
    arrival: departure + lasts,
    code: String(randomInt(1_000, 9_999)),
    booked: false,
    cancelled: false,
  };
  ridesOf(state).set(ride.id, ride);
  return ride;
}

function stateOf(state: PlatformState, ride: Ride): OnDemandRide['state'] {
  const now = state.now().getTime();
  if (ride.cancelled) return 'CANCELLED';
  if (ride.booked)
    return now < ride.departure ? 'CONFIRMED' : now < ride.arrival ? 'ACTIVE' : 'USED';
  if (now < ride.asked + SEARCHING) return 'SEARCHING';
  return now < ride.asked + SEARCHING + HELD ? 'PLANNED' : 'CANCELLED';
}

function recordOf(platform: PlatformState, ride: Ride): OnDemandRide {
  const { request: wish, departure, arrival, way } = ride;
  const state = stateOf(platform, ride);
  const stop = (time: number, location: LocationDTO): JourneyPrediction => ({
    scheduledDepartureTime: time,
    scheduledArrivalTime: time,
    scheduledDepartureLocalDateTime: localText(new Date(time)),
    scheduledArrivalLocalDateTime: localText(new Date(time)),
    location,
  });
  const segment = {
    type: 'de.velkor.corvane.common.dto.JourneyOnDemandSegmentDTO' as const,
    modalType: 'ON_DEMAND' as const,
    provider: ride.area.provider,
    lengthInM: Math.round(lengthOf(way)),
    durationInS: Math.round((arrival - departure) / 1_000),
    routeGeometry: geometryOf(way),
    startPrediction: stop(departure, wish.origin),
    endPrediction: stop(arrival, wish.destination),
  };
  const { adults, children, wheelchairs, walkers, storageSpaces } = wish;
  const { babyStrollers, childSeats, hasSeverelyHandicappedPass } = wish;
  return {
    externalBookingId: ride.id,
    state,
    provider: providerOf(ride.area),
    bookableUntil: localText(new Date(ride.asked + SEARCHING + HELD)),
    ...(state === 'CANCELLED' && {
      cancellationReason: ride.cancelled
        ? 'PASSENGER_CANCELLED'
        : 'PASSENGER_DID_NOT_ACCEPT_IN_TIME',
    }),
    journeyDTO: {
      uuid: ride.id,
      startPlace: wish.origin,
      targetPlace: wish.destination,
      departureTime: departure,
      arrivalTime: arrival,
      departureLocalDateTime: localText(new Date(departure)),
      modalTypes: ['ON_DEMAND'],
      segments: state === 'SEARCHING' ? [] : [segment],
    },
    adults,
    children,
    wheelchairs,
    walkers,
    storageSpaces,
    babyStrollers,
    childSeats,
    hasSeverelyHandicappedPass,
    ...(ride.booked && {
      vehicle: { licencePlate: 'MOR-RB 7', model: 'Volta Bus' },
      verificationCode: ride.code,
    }),
  };
}

function own(call: Call): Ride {
  const { userId } = customer(call);
  const ride = ridesOf(call.state).get(call.params['id']);
  if (ride?.userId !== userId || ride.area !== areaOf(call)) throw notFound();
  return ride;
}

const STATUS: Partial<Record<OnDemandRide['state'], BookingStatus>> = {
  CONFIRMED: 'CONFIRMED',
  ACTIVE: 'UNLOCKED',
  USED: 'USED',
  CANCELLED: 'CANCELLED',
};

function book(call: Call): OnDemandRide {
  const ride = own(call);
  if (ride.booked) return recordOf(call.state, ride); // asked again after an answer that got lost
  if (stateOf(call.state, ride) !== 'PLANNED') throw new Refusal(409, 'RIDE_REQUEST_OUTDATED');
  return booked(call, customer(call), ride);
}

function booked(call: Call, account: Account, ride: Ride): OnDemandRide {
  ride.booked = true;
  const place = (location: LocationDTO) => addressNear(pointOf(location))!.place;
  const booking: Omit<Booking, 'id'> = {
    bookingNumber: ride.id,
    status: 'CONFIRMED',
    mobilityType: 'ON_DEMAND',
    provider: providerOf(ride.area),
    fromPlace: { ...place(ride.request.origin), name: ride.request.origin.name ?? '' },
    toPlace: { ...place(ride.request.destination), name: ride.request.destination.name ?? '' },
    beginDateTime: ride.departure,
    beginLocalDateTime: localText(new Date(ride.departure)),
    endLocalDateTime: localText(new Date(ride.arrival)),
  };
  addBooking(call, account, booking).asOf = () => ({
    status: STATUS[stateOf(call.state, ride)] ?? 'CONFIRMED',
  });
  return recordOf(call.state, ride);
}

function cancel(call: Call): void {
  const ride = own(call);
  if (['ACTIVE', 'USED'].includes(stateOf(call.state, ride))) {
    throw new Refusal(409, 'BOOKING_TOO_LATE_FOR_CANCEL');
  }
  ride.cancelled = true;
}

/** Comes from the other end of the way, waits, and takes the passenger there. */
function location(call: Call) {
  const ride = own(call);
  const now = call.state.now().getTime();
  if (!ride.booked || now > ride.arrival) return { lastKnownLocation: null };
  const metres = (Math.abs(now - ride.departure) / 1_000) * METRES_A_SECOND;
  const { latitude: lat, longitude: lon } = position(
    along(ride.way, Math.min(metres, lengthOf(ride.way))).point,
  );
  return { lastKnownLocation: { lat, lon } };
}

/** For whoever wants to see one: the customer's bus comes in so many minutes. */
function bookForSomebody(call: Call): OnDemandRide {
  const { username = 'jana.lindemann@beispiel.de', minutes = 5 } = (call.body ?? {}) as {
    username?: string;
    minutes?: number;
  };
  const account = accountsOf(call.state).find((one) => one.username === username);
  if (!account) throw notFound();
  const [area] = morlen().zones.onDemand;
  const stops = area.stops.map(({ name, address }) => {
    const { latitude: lat, longitude: lon } = position(address.at);
    return { name, lat, lon };
  });
  const wish = { origin: stops[0], destination: stops.at(-1)!, adults: 2, children: 1 };
  const timeInMillis = call.state.now().getTime() + minutes * 60_000;
  const request = { ...wish, departure: true, timeInMillis } as OnDemandRideRequest;
  return booked(call, account, plan(call.state, account.userId, area, request, 0));
}

const ON_DEMAND = '/corvane/rest/ondemand';

export const onDemandRoutes: readonly Route[] = [
  ['GET', `${ON_DEMAND}/providers`, () => morlen().zones.onDemand.map(providerOf)],
  ['GET', `${ON_DEMAND}/:provider`, (call) => detailsOf(areaOf(call))],
  ['POST', `${ON_DEMAND}/ride/request`, request],
  ['GET', `${ON_DEMAND}/ride/:provider/:id`, (call) => recordOf(call.state, own(call))],
  ['DELETE', `${ON_DEMAND}/ride/:provider/:id`, cancel],
  ['GET', `${ON_DEMAND}/ride/:provider/:id/location`, location],
  ['POST', `${ON_DEMAND}/book/:provider/:id`, book],
  ['POST', '/platform/ride', bookForSomebody],
];
