import type { FreeFloatingVehicle } from '../../../backend/vehicles/free-floating-vehicle';

/** "TIER 4711", unless the name says already whose it is. Some names are sent as numbers. */
export function modifiedVehicleName({ id, name, providerName }: FreeFloatingVehicle): string {
  const isSaid = String(name ?? '')
    .toLowerCase()
    .includes(providerName.toLowerCase());
  return isSaid ? name! : `${providerName} ${name || id}`;
}

/** Kilometres. Scooters that don't tell how far they go make five of them with a quarter of the battery. */
export function vehicleDistance({ type, range, battery }: FreeFloatingVehicle) {
  return range || (type === 'SCOOTER' && battery ? Math.round(battery / 5) : null);
}
