import type { Journey } from '../../backend/journeys/journey';
import type { TicketType } from '../../backend/tickets/ticket-type';

/** What one rides with a ticket. */
const PUBLIC_TRANSPORT: readonly string[] = [
  'PUBLIC_TRANSPORT',
  'BUS',
  'RAILWAY',
  'REGIONAL_TRAIN',
  'HIGH_SPEED_TRAIN',
  'S_BAHN',
  'U_BAHN',
  'METRO',
  'STRASSENBAHN',
  'KABINENBAHN',
  'ON_DEMAND',
];
export const isPublicTransport = (modalType: string): boolean =>
  PUBLIC_TRANSPORT.includes(modalType);

/**
 * Whether a journey is booked by the choice of a ticket alone. A vehicle or a bus that has to be
 * ordered would be left out.
 */
export function needsOnlyTickets({ modalTypes, availableTickets }: Journey): boolean {
  const rides = (modalTypes ?? []).filter((type) => type !== 'INDIVIDUAL');
  const isLine = (type: string) => isPublicTransport(type) && type !== 'ON_DEMAND';
  return !!availableTickets?.length && rides.length > 0 && rides.every(isLine);
}

/** One of `availableTickets` is chosen, and of `extraTickets` as many as children come along. */
export function splitTickets(tickets?: readonly TicketType[] | null) {
  const most = ({ maxParallelTickets }: TicketType) => maxParallelTickets ?? NaN;
  return {
    availableTickets: (tickets ?? []).filter((ticket) => most(ticket) <= 1),
    extraTickets: (tickets ?? []).filter((ticket) => most(ticket) > 1),
  };
}
