import type {
  DamageGroup,
  FreeFloatingPricing,
  FreeFloatingVehicle,
  VehicleType,
} from '../../src/app/backend/vehicles/free-floating-vehicle';
import { isCrowded } from '../config/config.ts';
import { remembers, type PlatformState } from '../state/platform-state.ts';
import { morlen, type Vehicle } from '../town/index.ts';
import { position } from './spots.ts';
import { vehiclesOf } from './station-vehicles.ts';

const minutes = (unlockPrice: number, pricePerTimeBlock: number): FreeFloatingPricing => ({
  unlockPrice,
  pricePerTimeBlock,
  pricePerKm: null,
  priceParkingPerTimeBlock: pricePerTimeBlock / 2,
  timeBlockSize: 1,
  currency: 'EUR',
});

const PRICES: Readonly<Record<VehicleType, FreeFloatingPricing>> = {
  SCOOTER: minutes(1, 0.24),
  BIKE_SHARING: { ...minutes(0, 1), timeBlockSize: 15 },
  CAR_SHARING: { ...minutes(1, 0.89), pricePerTimeBlock: null, pricePerKm: 0.89 },
  ROLLER_SHARING: minutes(0.5, 0.28),
};
const MODELS: Readonly<Record<VehicleType, string>> = {
  SCOOTER: 'Max 4',
  BIKE_SHARING: 'City E',
  CAR_SHARING: 'Volta Uno',
  ROLLER_SHARING: 'Brise 45',
};
const DAMAGES: readonly DamageGroup[] = [
  { title: 'Stoßstange', damages: ['Kratzer hinten links', 'Delle vorn'] },
  { title: 'Innenraum', damages: ['Fleck auf dem Beifahrersitz'] },
];

function record({ id, name, type, provider, at, battery }: Vehicle): FreeFloatingVehicle {
  const isCar = type === 'CAR_SHARING';
  return {
    id,
    name,
    type,
    providerName: provider,
    ...position(at),
    battery,
    range: Math.round(battery * (isCar ? 3.2 : 0.45)),
    bookable: true,
    sourceSystemType: MODELS[type],
    hasFullLock: type === 'BIKE_SHARING',
    ...(isCar && {
      seats: 4,
      doors: 5,
      licensePlate: `MOR-M ${name}`,
      damages: JSON.stringify(Number(name) % 3 ? [] : DAMAGES),
    }),
    pricing: PRICES[type],
  };
}

/** A vehicle that a customer has, or has left where the town would not have it. */
interface Touched {
  readonly vehicle: FreeFloatingVehicle;
  readonly userId: number | null;
  /** Once it has been ridden, the town no longer knows where it stands. */
  readonly ridden: boolean;
}

const touchedOf = remembers(() => new Map<string, Touched>());
const keyOf = (provider: string, id: string) => `${provider.toUpperCase()} ${id}`;
const keyTo = ({ providerName, id }: FreeFloatingVehicle) => keyOf(providerName, id);

/** On an ordinary day a quarter of the vehicles is in the town; more would lie there like a carpet. */
function townVehicles(state: PlatformState): readonly Vehicle[] {
  const vehicles = morlen().freeFloating(state.now());
  return isCrowded(state) ? vehicles : vehicles.filter(({ name }) => Number(name) % 4 === 0);
}

/** All that stand about, free to be taken. */
export function freeVehicles(state: PlatformState): FreeFloatingVehicle[] {
  const touched = touchedOf(state);
  return [
    ...townVehicles(state)
      .filter(({ provider, id }) => !touched.has(keyOf(provider, id)))
      .map(record),
    ...[...touched.values()].filter(({ userId }) => userId === null).map(({ vehicle }) => vehicle),
  ];
}

/** By its id, or by the number that stands on it; also one that somebody has. */
export function findVehicle(
  state: PlatformState,
  provider: string,
  id: string,
): FreeFloatingVehicle | undefined {
  const isIt = (one: { id: string; name?: string | null }) => one.id === id || one.name === id;
  const providerName = provider.toUpperCase();
  for (const { vehicle } of touchedOf(state).values()) {
    if (vehicle.providerName === providerName && isIt(vehicle)) return vehicle;
  }
  const found = townVehicles(state).find(
    (vehicle) => vehicle.provider === providerName && isIt(vehicle),
  );
  return found ? record(found) : stationVehicle(providerName, id, state.now());
}

function stationVehicle(provider: string, id: string, now: Date): FreeFloatingVehicle | undefined {
  const station = morlen().stations.find(
    (one) => one.provider === provider && id.startsWith(`${one.id}-`),
  );
  const vehicle = station && vehiclesOf(station, now).find((one) => one.id === id);
  if (!vehicle) return undefined;
  const { name, vehicleType, latitude, longitude, stateOfCharge, latestRange } = vehicle;
  const type = vehicleType as VehicleType;
  return {
    id,
    name,
    type,
    providerName: provider,
    latitude,
    longitude,
    battery: stateOfCharge,
    range: latestRange,
    bookable: true,
    sourceSystemType: MODELS[type],
    hasFullLock: true,
    station: station.id,
    pricing: PRICES[type],
  };
}

export const holderOf = (state: PlatformState, vehicle: FreeFloatingVehicle): number | null =>
  touchedOf(state).get(keyTo(vehicle))?.userId ?? null;

/** Whether a station's vehicle is no longer among those that stand there. */
export const isTouched = (state: PlatformState, provider: string, id: string): boolean =>
  touchedOf(state).has(keyOf(provider, id));

export function takeVehicle(state: PlatformState, vehicle: FreeFloatingVehicle, userId: number) {
  const ridden = touchedOf(state).get(keyTo(vehicle))?.ridden ?? false;
  touchedOf(state).set(keyTo(vehicle), { vehicle, userId, ridden });
}

/** It stands where it was taken, or where its ride has ended. */
export function leaveVehicle(
  state: PlatformState,
  provider: string,
  id: string,
  at?: { readonly lat: number; readonly lon: number } | null,
): void {
  const touched = touchedOf(state).get(keyOf(provider, id));
  if (!touched) return;
  const key = keyTo(touched.vehicle);
  if (!at && !touched.ridden) return void touchedOf(state).delete(key);
  const place = at ? { latitude: at.lat, longitude: at.lon, station: null } : {};
  const vehicle = { ...touched.vehicle, ...place };
  touchedOf(state).set(key, { vehicle, userId: null, ridden: true });
}
