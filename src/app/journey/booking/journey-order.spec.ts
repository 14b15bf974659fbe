import type { Booking } from '../../backend/bookings/booking';
import type { Ticket } from '../../backend/tickets/ticket';
import { missingParts, OrderPart } from './journey-order';

const tickets = (name: string, amount: number): OrderPart => ({ name, amount, isRide: false });
const BUS: OrderPart = { name: 'Vantro', amount: 1, isRide: true };

it.each<[string, OrderPart[], string[], boolean, OrderPart[]]>([
  ['one of two tickets', [tickets('Stadt', 2)], ['Stadt'], false, [tickets('Stadt', 1)]],
  ['nothing, under another name', [tickets('Stadt', 1)], ['Preisstufe A'], false, []],
  [
    'the child’s',
    [tickets('Stadt', 1), tickets('Stadt Kind', 1)],
    ['Stadt', 'Stadt'],
    false,
    [tickets('Stadt Kind', 1)],
  ],
  ['the bus', [tickets('Stadt', 1), BUS], ['Stadt'], false, [BUS]],
  ['the ticket', [tickets('Stadt', 1), BUS], [], true, [tickets('Stadt', 1)]],
])('of an order is missing: %s', (_, parts, names, hasBooking, missing) => {
  const brought = {
    tickets: names.map((name) => ({ name }) as Ticket),
    bookings: hasBooking ? [{} as Booking] : [],
  };
  expect(missingParts(parts, brought)).toEqual(missing);
});
