import type { Journey } from '../journeys/journey';
import type { Place } from '../places/place';
import type { TicketType } from '../tickets/ticket-type';
import type { BookingMobilityType } from './booking';

/** What a booking says about the payment provider's page, which some cards ask for. */
export interface CardCheck {
  /** From the first answer, when that page has been passed. */
  readonly bookingId?: number | null;
  readonly payment3dSecureState?: 'SUCCESSFUL' | null;
  readonly payment3dSecureSuccessUrl?: string | null;
  readonly payment3dSecureFailureUrl?: string | null;
}

/** Books a station's vehicle, or a bike that the platform itself books. Only what the case needs is set. */
export interface SharingBookingRequest extends CardCheck {
  readonly vehicleId?: string | null;
  readonly vehicleName?: string | null;
  readonly mobilityType?: BookingMobilityType | null;
  readonly provider?: string | null;
  /** The station's id. */
  readonly fromPlace?: string | null;
  /** The customer's access PIN. */
  readonly cardPin?: string | null;
  /** Kilometres. */
  readonly plannedDistance?: number | null;
  /** Epoch milliseconds, and the same as local times. */
  readonly startTime?: number | null;
  readonly endTime?: number | null;
  readonly startLocalDateTime?: string | null;
  readonly endLocalDateTime?: string | null;
}

/** For what a cart is to be put together: a whole journey, or a ride from one stop to another one. */
export type CheckoutRequest = (
  | Journey
  | {
      readonly departureTime?: number | null;
      readonly departureLocalDateTime?: string | null;
      readonly startPlace?: Place | null;
      readonly targetPlace?: Place | null;
    }
) & {
  /** What the customer has chosen, the main ticket first; else the platform chooses. */
  readonly publicTransportCheckoutItems?: readonly TicketType[];
};

/** Books a place in a bike box, for the time of its offer. */
export interface BikeBoxBookingRequest {
  readonly provider: string | null | undefined;
  readonly placeId: number | null | undefined;
  readonly placeName: string;
  /** Local times. */
  readonly startTime: string;
  readonly endTime: string;
  readonly sourceSystemTicketId: string;
  /** Euros. */
  readonly price: number;
}

export interface BookingChangeRequest {
  readonly newStartLocalDateTime: string;
  readonly newEndLocalDateTime: string;
}

/** A ticket from one stop to another one. */
export interface PublicTransportBookingRequest {
  readonly startStopId: string;
  readonly endStopId: string;
  /** Epoch milliseconds, and the same as local time. */
  readonly startTime: number;
  readonly startLocalDateTime: string;
}

export interface VehicleFeedback {
  readonly id?: number | null;
  readonly bookingId: number;
  readonly feedback: string;
  readonly cleanliness: 'DIRTY' | 'MODERATE' | 'CLEAN';
}

/** A picture for a feedback, as the platform keeps it. */
export interface VehicleFeedbackImage {
  readonly id?: number | null;
}
