import type {
  CalendarEntry,
  VehicleCalendar,
} from '../../src/app/backend/places/place-information';
import type { Booking } from '../../src/app/backend/bookings/booking';
import { bookingsOf, isCurrent } from '../bookings/kept.ts';
import { notFound, type Call, type Route } from '../server/http.ts';
import type { PlatformState } from '../state/platform-state.ts';
import { random } from '../town/random.ts';
import { numberOf } from './area.ts';
import { spots } from './spots.ts';
import { hasCars, vehiclesOf } from './station-vehicles.ts';

interface Period {
  readonly from: number;
  readonly to: number;
  readonly booking?: Booking;
}

/** When somebody who is no customer of this world has a car: up to two times a day. */
function madeUp(vehicleId: string, day: Date): Period[] {
  const next = random(Number(vehicleId.replace('-', '')) * 31 + Math.floor(day.getTime() / 864e5));
  const at = (hour: number) =>
    new Date(day.getFullYear(), day.getMonth(), day.getDate(), 0, hour * 60).getTime();
  const morning = 7 + Math.floor(next() * 8) / 2;
  const evening = 14 + Math.floor(next() * 10) / 2;
  return [
    { from: at(morning), to: at(morning + 1 + Math.floor(next() * 4) / 2) },
    { from: at(evening), to: at(evening + 1 + Math.floor(next() * 6) / 2) },
  ].filter(() => next() < 0.45);
}

/** When a car is taken between two times. */
export function takenTimes(
  state: PlatformState,
  vehicleId: string,
  from: number,
  to: number,
): Period[] {
  const days: Period[] = [];
  for (const day = new Date(from); day.getTime() < to + 864e5; day.setDate(day.getDate() + 1)) {
    days.push(...madeUp(vehicleId, day));
  }
  const booked = bookingsOf(state)
    .filter((kept) => isCurrent(kept) && kept.booking.bookingResourceId === vehicleId)
    .map(({ booking }) => ({
      from: Date.parse(booking.beginLocalDateTime ?? ''),
      to: Date.parse(booking.endLocalDateTime ?? ''),
      booking,
    }));
  const overlaps = (one: Period, other: Period) => one.from < other.to && other.from < one.to;
  return [
    ...booked,
    // Nobody else had the car that a customer could book.
    ...days.filter((period) => !booked.some((one) => overlaps(one, period))),
  ].filter((period) => overlaps(period, { from, to: Math.max(to, from + 1) }));
}

function calendars(call: Call): VehicleCalendar[] {
  const station = spots().byId.get(Number(call.params['id']))?.station;
  if (!station || !hasCars(station)) throw notFound();
  const [from, to] = [numberOf(call, 'fromDate'), numberOf(call, 'toDate')];
  return vehiclesOf(station, call.state.now()).map((vehicle) => ({
    vehicle: {
      identifier: vehicle.id,
      name: vehicle.vehicleName,
      vehicleClass: vehicle.vehicleClassDTO,
      latestRange: vehicle.latestRange,
      latestRangeTimestamp: vehicle.latestRangeTimestamp,
    },
    calendarEntries: takenTimes(call.state, vehicle.id, from, to).map((period): CalendarEntry => ({
      fromDate: period.from,
      toDate: period.to,
      bookingDTO: period.booking ?? null,
    })),
  }));
}

export const calendarRoutes: readonly Route[] = [
  ['GET', '/corvane/rest/areainformation/calendarEntries/:id', calendars],
];
