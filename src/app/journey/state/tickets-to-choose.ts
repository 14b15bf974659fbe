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
 * Whether the choice of a ticket is all that its booking takes. A vehicle or a bus that has to be
 * ordered would be left out there.
 */
export function needsOnlyTickets({ modalTypes, availableTickets }: Journey): boolean {
  const rides = (modalTypes ?? []).filter((type) => type !== 'INDIVIDUAL');
  const isLine = (type: string) => isPublicTransport(type) && type !== 'ON_DEMAND';
  return !!availableTickets?.length && rides.length > 0 && rides.every(isLine);
}

/** Of some one is chosen, of others as many as children come along. */
export function splitTickets(tickets?: readonly TicketType[] | null) {
  const most = ({ maxParallelTickets }: TicketType) => maxParallelTickets ?? NaN;
  return {
    availableTickets: (tickets ?? []).filter((ticket) => most(ticket) <= 1),
    extraTickets: (tickets ?? []).filter((ticket) => most(ticket) > 1),
  };
}
