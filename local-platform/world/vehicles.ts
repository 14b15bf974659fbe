import type {
  FreeFloatingPricing,
  FreeFloatingVehicle,
  VehicleType,
} from '../../src/app/backend/vehicles/free-floating-vehicle';
import { notFound, type Call, type Route } from '../server/http.ts';
import { morlen, toLngLat } from '../town/index.ts';
import type { Vehicle } from '../town/sharing.ts';
import { areaOf, listOf } from './area.ts';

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
  const [longitude, latitude] = toLngLat(at);
  return {
    id,
    name,
    type,
    providerName: provider,
    latitude,
    longitude,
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

function one({ params, state }: Call): FreeFloatingVehicle {
  const { provider, id } = params;
  const found = morlen()
    .freeFloating(state.now())
    .find((vehicle) => vehicle.id === id && vehicle.provider === provider.toUpperCase());
  if (!found) throw notFound();
  return record(found);
}

export const vehicleRoutes: readonly Route[] = [
  ['GET', '/corvane/rest/freefloating', area],
  ['GET', '/corvane/rest/freefloating/vehicle/:provider/:id', one],
  ['GET', '/corvane/rest/freefloating/pricing/:provider/:id', (call) => one(call).pricing],
];
