import type { BookingMobilityType } from './booking';

/** Books a station's vehicle, or a bike that the platform itself books. Only what the case needs is set. */
export interface SharingBookingRequest {
  readonly vehicleId?: string | null;
  readonly vehicleName?: string | null;
  readonly mobilityType?: BookingMobilityType | null;
  readonly provider?: string | null;
  /** The station's id. */
  readonly fromPlace?: string | null;
  /** The customer's access PIN. */
  readonly cardPin?: string | null;
  /** From the first answer, when the payment provider's page has been passed. */
  readonly bookingId?: number | null;
  readonly payment3dSecureState?: 'SUCCESSFUL' | null;
  readonly payment3dSecureSuccessUrl?: string | null;
  readonly payment3dSecureFailureUrl?: string | null;
  /** Kilometres. */
  readonly plannedDistance?: number | null;
  /** Epoch milliseconds, and the same as local times. */
  readonly startTime?: number | null;
  readonly endTime?: number | null;
  readonly startLocalDateTime?: string | null;
  readonly endLocalDateTime?: string | null;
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
