import type { BookingProvider } from '../bookings/booking';
import type { Journey } from '../journeys/journey';
import type { LocationDTO } from '../journeys/location-dto';

/** Whose vehicles have markers of their own on the map. */
export const OnDemandProviderName = { IOKI: 'ioki', RUFA: 'rufa' } as const;

/** Its parameters name its area and say how to show it. */
export type OnDemandProvider = Pick<BookingProvider, 'id' | 'name' | 'parameters'>;

/** Where one provider drives, as a row to choose. */
export interface OnDemandServiceAreaItem {
  readonly id: OnDemandProvider['id'];
  readonly label?: string;
  readonly subLabel?: string;
}

/** How an option is chosen: a number, one of several, or on and off. In any case of letters. */
type AttributeType = string | null;

/** What can be booked with a provider. A limit counts only where it is switched on. */
export interface OnDemandProviderDetails {
  readonly providerId: number;
  readonly providerName: string;
  /** One counter for everybody in place of adults and children. */
  readonly accumulatedPassenger?: boolean | null;
  readonly hasPassengerLimit?: boolean | null;
  readonly maxPassengers?: number | null;
  readonly passengerAttributeType?: AttributeType;
  readonly hasAdultLimit?: boolean | null;
  readonly maxAdults?: number | null;
  readonly adultAttributeType?: AttributeType;
  readonly hasChildrenLimit?: boolean | null;
  readonly maxChildren?: number | null;
  readonly childrenAttributeType?: AttributeType;
  readonly hasWheelchairLimit?: boolean | null;
  readonly maxWheelchairs?: number | null;
  readonly wheelChairAttributeType?: AttributeType;
  readonly hasWalkerLimit?: boolean | null;
  readonly maxWalkers?: number | null;
  readonly walkerAttributeType?: AttributeType;
  readonly hasStorageSpaceLimit?: boolean | null;
  readonly maxStorageSpaces?: number | null;
  readonly storageSpaceAttributeType?: AttributeType;
  readonly hasBabyStrollerLimit?: boolean | null;
  readonly maxBabyStrollers?: number | null;
  readonly babyStrollerAttributeType?: AttributeType;
  readonly hasChildSeatLimit?: boolean | null;
  readonly maxChildSeats?: number | null;
  readonly childSeatAttributeType?: AttributeType;
  readonly childSeatMaxWeightInKg?: number | null;
  readonly childSeatMaxWideInCm?: number | null;
  readonly hasSeverelyHandicappedPassOption?: boolean | null;
  /** How far ahead a ride can be asked for. */
  readonly preBookingTresholdInSeconds?: number | null;
  /** When it drives, in lines. */
  readonly serviceTimeInfo?: string | null;
  readonly vehicleLocationUpdateIntervallInSec?: number | null;
  /** So long before the departure the vehicle is shown. */
  readonly vehicleLocationThresholdInMin?: number | null;
  /** Rings of longitude and latitude. */
  readonly areas?: readonly (readonly (readonly [number, number])[])[] | null;
}

export type OnDemandRideState =
  /** The provider looks for a trip. */
  | 'SEARCHING'
  /** A trip is held until `bookableUntil`. */
  | 'PLANNED'
  | 'CONFIRMED'
  /** Under way: it can no longer be cancelled. */
  | 'ACTIVE'
  | 'USED'
  | 'CANCELLED';

/** A ride that was asked for, is held, or is booked. */
export interface OnDemandRide {
  /** The provider's own; the `bookingNumber` of the ride's booking. */
  readonly externalBookingId: string;
  readonly state: OnDemandRideState;
  readonly provider: OnDemandProvider;
  /** Local time. */
  readonly bookableUntil?: string | null;
  /** Why it has ended; key of a text. */
  readonly cancellationReason?: string | null;
  readonly journeyDTO?: Journey | null;
  /** Everybody, where the provider has one counter. */
  readonly adults?: number | null;
  readonly children?: number | null;
  readonly wheelchairs?: number | null;
  readonly walkers?: number | null;
  readonly storageSpaces?: number | null;
  readonly babyStrollers?: number | null;
  readonly childSeats?: number | null;
  readonly hasSeverelyHandicappedPass?: boolean | null;
  readonly vehicle?: { readonly licencePlate: string; readonly model: string } | null;
  /** What the passenger tells the driver. */
  readonly verificationCode?: string | null;
}

export interface OnDemandRideRequest {
  readonly providerId?: number;
  readonly origin: LocationDTO;
  readonly destination: LocationDTO;
  readonly adults: number;
  readonly children: number;
  readonly storageSpaces: number;
  readonly wheelchairs: number;
  readonly walkers: number;
  readonly childSeats: number;
  readonly hasSeverelyHandicappedPass: boolean;
  /** Whether the time is that of the departure or of the arrival. */
  readonly departure: boolean;
  readonly timeInMillis: number;
  readonly babyStrollers: number;
  readonly user: null;
  readonly localDateTime: string | null;
}

export interface OnDemandVehicleLocation {
  readonly lat: number;
  readonly lon: number;
}
