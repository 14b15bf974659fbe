import type { Booking, BookingMobilityType } from '../../src/app/backend/bookings/booking';
import { DAY, HOUR, MINUTE } from '../state/durations.ts';
import { toLocalDateTime } from '../state/local-time.ts';
import { olderRecord } from '../state/older-record.ts';
import { bookingsOfEveryKind } from './bookings-of-every-kind.ts';
import { boxKey } from './key-boxes.ts';

type Draft = Omit<Booking, 'id'>;

const YEARS = 3;
const KEPT = ['status', 'mobilityType', 'endLocalDateTime', 'bookingNumber'] as const;

/**
 * Returns the bookings of a customer of many years, who has a car now. The provider's booking numbers repeat
 * each year, and every second record lacks some fields.
 */
export function yearsOfBookings(now: Date): Draft[] {
  const at = (time: number) => toLocalDateTime(new Date(now.getTime() + time));
  const span = (from: number, length: number) => ({
    beginLocalDateTime: at(from),
    endLocalDateTime: at(from + length),
  });
  const customer = { customerType: 'PRIVATE', name: 'Käthe Groß-Überschär' } as const;
  const past = bookingsOfEveryKind(now, false)
    .filter(({ endLocalDateTime: end }) => !!end && end < at(0))
    .map((booking) => ({ ...booking, customer }));
  const years = Array.from({ length: YEARS * past.length }, (_, n): Draft => {
    const { cancellationDateTime, ...booking } = past[n % past.length];
    const yearsAgo = Math.floor(n / past.length);
    const begin = Date.parse(booking.beginLocalDateTime!) - now.getTime() - yearsAgo * 365 * DAY;
    const one = {
      ...booking,
      ...span(begin, 35 * MINUTE),
      ...(cancellationDateTime && { cancellationDateTime: at(begin - HOUR) }),
    };
    return n % 2 ? olderRecord(one, KEPT, n) : one;
  });

  const last = (type: BookingMobilityType) =>
    past.find(({ mobilityType, status }) => mobilityType === type && status === 'USED')!;
  const [car, bike, taxi] = [last('CAR_SHARING'), last('BIKE_SHARING'), last('TAXI')];
  // Still in the list of recent bookings, with expired keys
  const returnedCars = [4, 9, 14, 19].map((hours) => ({ ...car, ...span(-hours * HOUR, HOUR) }));
  const special: Draft[] = [
    ...returnedCars,
    {
      ...car,
      ...span(-10 * MINUTE, 2 * HOUR),
      status: 'CONFIRMED',
      bookingResource: 'Kleinwagen 31',
      bookingResourceId: 'BOX-31',
    },
    // Never closed
    {
      ...taxi,
      beginLocalDateTime: at(-60 * DAY),
      endLocalDateTime: undefined,
      status: 'CONFIRMED',
    },
    { ...car, ...span(-61 * DAY, HOUR), status: 'UNLOCKED' },
    { ...car, ...span(-30 * 365 * DAY, HOUR) },
    {
      ...bike,
      bookingResource: 'Lastenrad „Übergröße“ mit zwei Kindersitzen, Regenverdeck & <Anhänger>',
      toPlace: { ...bike.fromPlace!, id: 1, city: 'Steinau' },
      totalCharge: { currencyCode: 'EUR' } as Booking['totalCharge'],
    },
    // A kind of booking and a status that the app no longer knows
    { ...car, mobilityType: 'CARPOOL', status: 'ARCHIVED' } as unknown as Draft,
  ];
  return [...years, ...special].map((one) =>
    one.mobilityType === 'CAR_SHARING' && one.beginLocalDateTime
      ? { ...one, bluetoothToken: boxKey(one.beginLocalDateTime, one.endLocalDateTime!) }
      : one,
  );
}
