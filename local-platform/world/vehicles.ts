import type {
  FreeFloatingPricing,
  FreeFloatingVehicle,
  VehicleType,
} from '../../src/app/backend/vehicles/free-floating-vehicle';
import { invalid, notFound, type Call, type Route } from '../server/http.ts';
import { fromLngLat, morlen, type Vehicle } from '../town/index.ts';
import { areaOf, listOf } from './area.ts';
import { position } from './spots.ts';
import { vehiclesAt } from './station-vehicles.ts';
import { wayTo } from './ways.ts';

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

function record({ id, name, type, provider, at, battery }: Vehicle): FreeFloatingVehicle {
  return {
    id,
    name,
    type,
    providerName: provider,
    ...position(at),
    battery,
    range: Math.round(battery * (type === 'CAR_SHARING' ? 3.2 : 0.45)),
    bookable: true,
    pricing: PRICES[type],
  };
}

function area(call: Call): FreeFloatingVehicle[] {
  const types = listOf(call, 'types');
  const providers = listOf(call, 'provider');
  const inside = areaOf(call);
  return morlen()
    .freeFloating(call.state.now())
    .filter(
      ({ at, type, provider }) =>
        (!types.length || types.includes(type)) &&
        (!providers.length || providers.includes(provider)) &&
        inside(at),
    )
    .map(record);
}

/** A vehicle that stands at a station, as the search for a single one tells it. */
function stationRecord(provider: string, id: string, now: Date): FreeFloatingVehicle | undefined {
  const station = morlen().stations.find(
    (one) => one.provider === provider && id.startsWith(`${one.id}-`),
  );
  const vehicle = station && vehiclesAt(station, now).find((one) => one.id === id);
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
    station: station.id,
    pricing: PRICES[type],
  };
}

/** By its id, or by the number that stands on it. */
function one({ params, state }: Call): FreeFloatingVehicle {
  const { id } = params;
  const provider = params['provider'].toUpperCase();
  const found = morlen()
    .freeFloating(state.now())
    .find((vehicle) => vehicle.provider === provider && [vehicle.id, vehicle.name].includes(id));
  const vehicle = found ? record(found) : stationRecord(provider, id, state.now());
  if (!vehicle) throw notFound();
  return vehicle;
}

function withWay(call: Call): FreeFloatingVehicle {
  const vehicle = one(call);
  const at = fromLngLat(vehicle.longitude, vehicle.latitude);
  return { ...vehicle, routeInformation: wayTo(call, at) };
}

/** A scanned text holds the vehicle's id somewhere, as in "https://tier.example/TIER-1004". */
function scanned({ body, state }: Call): FreeFloatingVehicle {
  const { value } = (body ?? {}) as { value?: unknown };
  if (typeof value !== 'string') throw invalid('"value" must hold the scanned text');
  const words = value.toUpperCase().split(/[^A-Z0-9-]+/);
  const found = morlen()
    .freeFloating(state.now())
    .find(({ id }) => words.includes(id));
  if (!found) throw notFound();
  return record(found);
}

/** Whose vehicles carry a code, with what it looks like. */
const CODES = Object.fromEntries(
  ['TIER', 'VOI', 'RADURA'].map((provider) => [provider, `${provider}-[0-9]{4}`]),
);

const FREE_FLOATING = '/corvane/rest/freefloating';

export const vehicleRoutes: readonly Route[] = [
  ['GET', FREE_FLOATING, area],
  ['GET', `${FREE_FLOATING}/vehicle/:provider/:id`, withWay],
  ['POST', `${FREE_FLOATING}/vehicle/qrcode`, scanned],
  ['GET', `${FREE_FLOATING}/pricing/:provider/:id`, (call) => one(call).pricing],
  [
    'GET',
    '/corvane/rest/frontendconfig/list/providers/parameters/QR_CODE_MATCHER_REGEX',
    () => CODES,
  ],
];
