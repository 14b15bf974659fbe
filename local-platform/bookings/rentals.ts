import type { Booking, BookingStatus } from '../../src/app/backend/bookings/booking';
import type { FreeFloatingVehicle } from '../../src/app/backend/vehicles/free-floating-vehicle';
import type { Account } from '../accounts/accounts.ts';
import { customer } from '../accounts/sessions.ts';
import { favoritePayMethod } from '../payment/payment.ts';
import { notFound, Refusal, type Call, type Route } from '../server/http.ts';
import { localText } from '../state/local-time.ts';
import { fromLngLat, morlen } from '../town/index.ts';
import { inside } from '../town/ground/polygon.ts';
import { findVehicle, holderOf, takeVehicle } from '../world/fleet.ts';
import { addressNear } from '../world/spots.ts';
import { cardCheck, type CardCheck } from './card-check.ts';
import {
  addBooking,
  bookingsOf,
  change,
  isCurrent,
  isRunning,
  ownBooking,
  release,
  type Kept,
} from './kept.ts';

const RESERVED = 15 * 60_000;

interface Location {
  readonly lat: number;
  readonly lon: number;
}

interface RentalRequest {
  readonly booking?: Booking;
  readonly userEndLocation?: Location | null;
}

const bodyOf = <T>({ body }: Call) => (body ?? {}) as Partial<T>;

/** The reservation or the running ride that the customer has; more than one nobody gets. */
const rentalOf = (call: Call, { userId }: Account): Kept | undefined =>
  bookingsOf(call.state).find(
    (kept) =>
      kept.userId === userId &&
      (isRunning(kept) ||
        (kept.booking.status === 'CONFIRMED' && !!kept.booking.originalEndLocalDateTime)),
  );

/** Holds a vehicle for a quarter of an hour. */
export function reserve(call: Call, provider = '', id = ''): Kept {
  const account = customer(call);
  const { state } = call;
  const vehicle = findVehicle(state, provider, id);
  if (!vehicle) throw notFound();
  const rental = rentalOf(call, account);
  if (rental?.booking.status === 'CONFIRMED' && isOf(rental.booking, vehicle)) return rental;
  if (rental) throw new Refusal(409, 'SCOOTER_ALREADY_RUNNING_RENTAL');
  if (holderOf(state, vehicle) !== null) throw new Refusal(409, 'SCOOTER_VEHICLE_NOT_AVAILABLE');
  if (!favoritePayMethod(call, account)) throw new Refusal(409, 'BOOKING_ERROR_NO_PAYMETHOD');

  takeVehicle(state, vehicle, account.userId);
  const now = state.now();
  return addBooking(call, account, {
    status: 'CONFIRMED',
    mobilityType: vehicle.type,
    provider: { id: 40, name: vehicle.providerName },
    bookingResource: vehicle.name,
    bookingResourceId: vehicle.id,
    fromPlace: addressNear(fromLngLat(vehicle.longitude, vehicle.latitude))!.place,
    beginLocalDateTime: localText(now),
    originalEndLocalDateTime: localText(new Date(now.getTime() + RESERVED)),
    vehicleLocked: true,
    vehicleWithCloseableLock: !!vehicle.hasFullLock,
  });
}

const isOf = (booking: Booking, vehicle: FreeFloatingVehicle) =>
  booking.bookingResourceId === vehicle.id && booking.provider?.name === vehicle.providerName;

/** Opens what was reserved, once the card is good for it. */
export function unlock(call: Call, kept: Kept, request: CardCheck): Booking {
  if (isRunning(kept)) return kept.booking; // asked again after an answer that got lost
  const authorizationPageUrl = cardCheck(call, customer(call), kept.booking.id, request);
  if (authorizationPageUrl) return { ...kept.booking, authorizationPageUrl };
  return change(kept, {
    status: 'UNLOCKED',
    beginLocalDateTime: localText(call.state.now()),
    originalEndLocalDateTime: null,
    vehicleLocked: false,
  });
}

function start(call: Call): Booking {
  const request = bodyOf<CardCheck & { vehicle: FreeFloatingVehicle }>(call);
  const kept =
    request.bookingId == null
      ? reserve(call, request.vehicle?.providerName, request.vehicle?.id)
      : ownBooking(call, request.bookingId);
  return unlock(call, kept, request);
}

export function cancel(call: Call, kept: Kept): void {
  if (isRunning(kept) || !isCurrent(kept)) throw new Refusal(409, 'BOOKING_TOO_LATE_FOR_CANCEL');
  change(kept, { status: 'CANCELLED', cancellationDateTime: localText(call.state.now()) });
  release(call.state, kept.booking);
}

const step =
  (status: BookingStatus, vehicleLocked: boolean) =>
  (call: Call): Booking => {
    const kept = ownBooking(call, bodyOf<RentalRequest>(call).booking?.id);
    if (!isRunning(kept)) throw new Refusal(409, 'IXSI_BOOKING_ALREADY_FINISHED');
    return change(kept, { status, vehicleLocked });
  };

/** Where the provider's vehicles must not be left. */
function checkPlace(provider: string, at: Location): void {
  const zones = morlen().zones.providers.find((one) => one.provider === provider);
  const point = fromLngLat(at.lon, at.lat);
  if (!zones) return;
  if (!zones.business.some((zone) => inside(zone, point))) {
    throw new Refusal(409, 'SCOOTER_VEHICLE_OUT_OF_BUSINESS_ZONE');
  }
  if (zones.noParking.some((zone) => inside(zone, point))) {
    throw new Refusal(409, 'SCOOTER_VEHICLE_IN_NO_PARKING_ZONE');
  }
}

function end(call: Call): Booking {
  const { booking, userEndLocation } = bodyOf<RentalRequest>(call);
  const kept = ownBooking(call, booking?.id);
  if (!isRunning(kept)) throw new Refusal(409, 'IXSI_BOOKING_ALREADY_FINISHED');
  const provider = kept.booking.provider!.name;
  if (userEndLocation) checkPlace(provider, userEndLocation);
  const ended = finish(call, kept);
  release(call.state, ended, userEndLocation ?? undefined);
  return ended;
}

/** What it has cost, from the first minute on. */
export function finish(call: Call, kept: Kept): Booking {
  const { beginLocalDateTime, provider, bookingResourceId } = kept.booking;
  const now = call.state.now();
  const usedMinutes = Math.max(
    1,
    Math.ceil((now.getTime() - Date.parse(beginLocalDateTime!)) / 60_000),
  );
  const pricing = findVehicle(call.state, provider!.name, bookingResourceId!)?.pricing;
  const { unlockPrice = 0, pricePerTimeBlock, pricePerKm, timeBlockSize } = pricing ?? {};
  const usedKilometers = Math.round(usedMinutes * 2.5) / 10;
  const blocks = Math.ceil(usedMinutes / (timeBlockSize ?? 1));
  const ride = pricePerTimeBlock ? blocks * pricePerTimeBlock : usedKilometers * (pricePerKm ?? 0);
  return change(kept, {
    status: 'USED',
    endLocalDateTime: localText(now),
    usedMinutes,
    usedKilometers,
    vehicleLocked: true,
    totalCharge: {
      price: Math.round(((unlockPrice ?? 0) + ride) * 100) / 100,
      currencyCode: 'EUR',
    },
  });
}

interface ReservationRequest {
  readonly vehicleId: string;
  readonly providerName: string;
  readonly bookingDTO?: Booking | null;
}

const FREE_FLOATING = '/corvane/rest/freefloating';

export const rentalRoutes: readonly Route[] = [
  [
    'POST',
    `${FREE_FLOATING}/book`,
    (call) => {
      const { providerName, vehicleId } = bodyOf<ReservationRequest>(call);
      return reserve(call, providerName, vehicleId).booking;
    },
  ],
  [
    'POST',
    `${FREE_FLOATING}/book/cancel`,
    (call) => cancel(call, ownBooking(call, bodyOf<ReservationRequest>(call).bookingDTO?.id)),
  ],
  ['POST', `${FREE_FLOATING}/start`, start],
  ['POST', `${FREE_FLOATING}/pause`, step('PAUSED_LOCKED', true)],
  ['POST', `${FREE_FLOATING}/resume`, step('UNLOCKED', false)],
  ['POST', `${FREE_FLOATING}/openLock`, step('UNLOCKED', false)],
  ['POST', `${FREE_FLOATING}/end`, end],
];
