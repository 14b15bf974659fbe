import type { Booking } from '../bookings/booking';
import type { Place } from '../places/place';
import type { StationVehicle } from '../places/place-information';
import type { VehiclePricing } from '../../core/formats/pricing.pipe';

export type VehicleType = 'SCOOTER' | 'BIKE_SHARING' | 'CAR_SHARING' | 'ROLLER_SHARING';

/** A sharing vehicle that can be rented, standing anywhere or at a station. */
export interface FreeFloatingVehicle {
  /** Told apart within its provider only. */
  readonly id: string;
  readonly name?: string | null;
  readonly type: VehicleType;
  readonly providerName: string;
  readonly latitude: number;
  readonly longitude: number;
  /** Per cent. */
  readonly battery?: number | null;
  /** Kilometres; as a text it may already say so. */
  readonly range?: number | string | null;
  /** Per cent. */
  readonly fuelLevel?: number | null;
  readonly updated?: string | null;
  readonly bookable?: boolean | null;
  readonly useDeepLink?: boolean | null;
  readonly androidDeepLink?: string | null;
  readonly iosDeepLink?: string | null;
  readonly sourceSystemType?: string | null;
  readonly vehicleColor?: string | null;
  readonly vehicleSize?: string | null;
  readonly vehicleImageURL?: string | null;
  /** The station it belongs to; none for a free-floating one. */
  readonly station?: string | null;
  /** JSON text: groups with a `title` and their `damages`. */
  readonly damages?: string | null;
  readonly fuelCardPin?: string | null;
  readonly seats?: number | null;
  readonly doors?: number | null;
  readonly licensePlate?: string | null;
  readonly pricing?: FreeFloatingPricing | null;
  readonly hasFullLock?: boolean | null;
  /** Only what a list or a booking tells of it: price and terms have yet to be looked up. */
  readonly isSummary?: true;
  /** The way from the passenger's position, when it was sent. */
  readonly routeInformation?: RouteInformation | null;
}

export interface FreeFloatingPricing extends VehiclePricing {
  readonly priceParkingPerTimeBlock?: number | null;
  readonly currency?: string;
}

export interface RouteInformation {
  readonly durationInS: number;
  readonly lengthInM: number;
  readonly routeGeometry: readonly { readonly lat: number; readonly lon: number }[];
}

export interface DamageGroup {
  readonly title: string;
  readonly damages: readonly string[];
}

/** What is known to be broken; nothing where the provider tells nothing that can be read. */
export function knownDamages({ damages }: FreeFloatingVehicle): readonly DamageGroup[] {
  try {
    const groups: unknown = JSON.parse(damages || '[]');
    return Array.isArray(groups) ? (groups as DamageGroup[]) : [];
  } catch {
    return [];
  }
}

/**
 * A vehicle of a station as far as the station tells it: enough to look up the rest. One that doesn't
 * say where it stands is at the station.
 */
export function vehicleAtStation(
  entry: StationVehicle,
  station?: Pick<Place, 'latitude' | 'longitude'> | null,
): FreeFloatingVehicle {
  const { id, name, providerName } = entry;
  const latitude = entry.latitude || station?.latitude || 0;
  const longitude = entry.longitude || station?.longitude || 0;
  return {
    id,
    name: name ?? id,
    type: 'BIKE_SHARING', // the looked-up record has the real one
    providerName,
    latitude,
    longitude,
    bookable: true,
    useDeepLink: false,
    isSummary: true,
  };
}

/** A booked vehicle as far as the booking tells: enough to look up the rest. */
export function bookedVehicle(booking: Booking): FreeFloatingVehicle {
  const { bookingResourceId, bookingResource, mobilityType, provider } = booking;
  return {
    id: bookingResourceId ?? '',
    name: bookingResource ?? bookingResourceId,
    type: mobilityType as VehicleType,
    providerName: provider?.name ?? '',
    latitude: 0,
    longitude: 0,
    isSummary: true,
  };
}

/** Bookings name their vehicle by its id or by its name. */
export function isBookedVehicle(
  { id, name }: Pick<FreeFloatingVehicle, 'id' | 'name'>,
  { bookingResourceId }: Pick<Booking, 'bookingResourceId'>,
): boolean {
  const booked = String(bookingResourceId ?? '');
  return booked !== '' && [id, name].some((one) => String(one ?? '') === booked);
}
