import type { Booking } from '../../backend/bookings/booking';
import type {
  FreeFloatingVehicle,
  VehicleType,
} from '../../backend/vehicles/free-floating-vehicle';
import { useConfig } from '../../core/config/testing';
import { rentalButtons, offersLockCheck, offersLockHelp, rentalState } from './rental-buttons';

const TYPES: Readonly<Record<string, VehicleType>> = {
  scooter: 'SCOOTER',
  bike: 'BIKE_SHARING',
  car: 'CAR_SHARING',
  moped: 'ROLLER_SHARING',
};

/** `state`: "free", "other" (the customer rents another vehicle) or a status, then the state of the lock. */
function offered(vehicle: string, state: string): string {
  const [providerName, kind] = vehicle.split(' ');
  const [status, ...lock] = state.split(' ');
  const target = { id: 'v1', name: '1', type: TYPES[kind], providerName } as FreeFloatingVehicle;
  const booking =
    status === 'free'
      ? null
      : ({
          id: 1,
          status: status === 'other' ? 'UNLOCKED' : status,
          bookingResourceId: status === 'other' ? 'v2' : 'v1',
          provider: { id: 1, name: providerName },
          vehicleLocked: lock.includes('locked'),
          vehicleWithCloseableLock: lock.includes('closeable'),
        } as Booking);
  const rental = rentalState(target, booking);
  return [
    ...rentalButtons(rental).map(({ actionId, isPrimary }) =>
      isPrimary ? actionId.toUpperCase() : actionId,
    ),
    ...(offersLockHelp(rental) ? ['(open)'] : []),
    ...(offersLockCheck(rental) ? ['(check)'] : []),
  ].join(' ');
}

it.each([
  ['TIER scooter', 'free', 'START'],
  ['TIER scooter', 'other', 'START'],
  ['TIER scooter', 'CONFIRMED', 'cancelReservation START'],
  ['TIER scooter', 'UNLOCKED', 'END'],
  ['TIER scooter', 'UNLOCKED closeable', 'pause END'],
  ['TIER scooter', 'PAUSED', 'resume END'],

  ['MILES car', 'free', 'reserve START'],
  ['MILES car', 'CONFIRMED', 'cancelReservation START'],
  ['MILES car', 'UNLOCKED', 'pause END'],
  ['MILES car', 'PAUSED', 'resume END'],
  ['MOPPA moped', 'free', 'reserve START'],
  ['MOPPA moped', 'UNLOCKED closeable', 'pause END'],

  ['nextbike bike', 'free', 'START'],
  ['nextbike bike', 'UNLOCKED', 'pause (open) (check)'],
  ['nextbike bike', 'PAUSED_UNLOCKED', 'resume END (check)'],
  ['nextbike bike', 'PAUSED_LOCKED', 'resume END (check)'],

  ['RADURA bike', 'free', 'reserve START'],
  ['RADURA bike', 'other', 'reserve START'],
  ['RADURA bike', 'CONFIRMED', 'cancelReservation START (check)'],
  ['RADURA bike', 'UNLOCKED', 'END (open) (check)'],
  ['RADURA bike', 'UNLOCKED closeable', 'pause END (open) (check)'],
  // Closing the lock pauses the rental of this bike.
  ['RADURA bike', 'UNLOCKED closeable locked', 'openLock END (open) (check)'],
  ['RADURA bike', 'PAUSED_LOCKED locked', 'openLock END (check)'],

  ['tier-bike bike', 'UNLOCKED', 'pause END'],
  ['tier-bike bike', 'PAUSED', 'resume END'],
  // A rental must never be without a button to end it.
  ['lime-bike bike', 'UNLOCKED', 'END'],
])('for a %s in the state "%s", offers: %s', (vehicle, state, actions) => {
  expect(offered(vehicle, state)).toBe(actions);
});

it('lets the lock end a running radura rental if the tenant wants that', () => {
  useConfig({ TENANT_NAME: 'DALVO' });
  expect(offered('RADURA bike', 'UNLOCKED')).toBe('(open) (check)');
});
