import type { CheckoutRequest } from '../../backend/bookings/booking-requests';
import type { FavoriteConnectionContent } from '../../backend/favorites/favorite-contents';
import type { Journey } from '../../backend/journeys/journey';
import type { RidePrice } from '../../backend/places/ride-price';
import type { TicketType } from '../../backend/tickets/ticket-type';
import { localDateTime } from '../../core/formats/local-date-time';
import { placeFromLocation } from '../state/locations';
import { isPublicTransport } from '../state/tickets-to-choose';

/** What other screens hand over with the way here. */
type FlowState =
  | {
      readonly journey: Journey;
      /** An ordered bus is part of it. */
      readonly isOnDemand?: true;
    }
  | {
      readonly ticket: RidePrice;
      readonly fromDepartureMonitor: true;
      readonly departureTime: number;
    };

interface End {
  readonly name?: string | null;
  readonly city?: string | null;
}

/** What tickets are to be chosen for. */
export interface FlowRequest {
  readonly tickets: readonly TicketType[];
  readonly hasPaymentMethods: boolean;
  readonly startPlace?: End | null;
  readonly targetPlace?: End | null;
  readonly departure?: number | string | null;
  readonly fromDepartureMonitor: boolean;
  readonly checkout: CheckoutRequest;
  /** The way of an ordered bus. */
  readonly connection?: FavoriteConnectionContent | null;
}

/** Null without anything that one rides with a ticket. */
export function readFlowState(state: object | undefined): FlowRequest | null {
  const flow = state as FlowState | undefined;
  const offer = flow && ('ticket' in flow ? flow.ticket : flow.journey);
  if (!offer) return null;
  const common = {
    tickets: offer.availableTickets ?? [],
    hasPaymentMethods: offer.bookingMethod !== 'NO_PAYMENT_METHOD_EXISTS',
    startPlace: offer.startPlace,
    targetPlace: offer.targetPlace,
  };
  if ('ticket' in flow) {
    const { departureTime, ticket } = flow;
    const { startPlace, targetPlace } = ticket;
    const departureLocalDateTime = localDateTime(departureTime);
    return {
      ...common,
      departure: departureTime,
      fromDepartureMonitor: true,
      checkout: { departureTime, departureLocalDateTime, startPlace, targetPlace },
    };
  }
  const { journey, isOnDemand } = flow;
  if (!journey.modalTypes?.some(isPublicTransport)) return null;
  const departure = journey.departureLocalDateTime ?? journey.departureTime;
  const [startPlace, endPlace] = [journey.startPlace, journey.targetPlace].map(placeFromLocation);
  const connection = isOnDemand && startPlace && endPlace ? { startPlace, endPlace } : null;
  return { ...common, departure, fromDepartureMonitor: false, checkout: journey, connection };
}
