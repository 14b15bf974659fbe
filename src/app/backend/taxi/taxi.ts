import type { LocationDTO } from '../journeys/location-dto';

/** What can be ordered: kinds of taxis, and wishes for the ride. */
export interface TaxiProperties {
  readonly taxitypes?: readonly TaxiProperty[] | null;
  readonly orderOptions?: readonly TaxiProperty[] | null;
  /** More than one wish at once. */
  readonly multiselect?: boolean | null;
}

export interface TaxiProperty {
  readonly id: string;
  readonly name: string;
  readonly description?: string | null;
}

export interface TaxiRouteEstimationRequest {
  readonly startLocation: LocationDTO;
  readonly endLocation: LocationDTO;
  readonly taxiProperties: Pick<TaxiProperties, 'taxitypes' | 'orderOptions'>;
  /** A point in time as "2026-12-24T11:00:00.000Z"; none for now. */
  readonly orderTime: string | null;
  /** The same as a local time without a zone. */
  readonly orderLocalDateTime: string | null;
}

/** The question before anything was chosen: for a link that names two positions and a time. */
export interface TaxiPreviewRequest extends Omit<TaxiRouteEstimationRequest, 'taxiProperties'> {
  readonly taxiTypes: readonly TaxiProperty[];
  readonly orderOptions: readonly TaxiProperty[];
}

export interface TaxiRouteEstimation {
  readonly durationInMinutes: number;
  /** Euros. */
  readonly price: number;
  readonly lengthInKm: number;
  /** The places as the taxi centre knows them. */
  readonly completedStartLocation?: LocationDTO | null;
  readonly completedEndLocation?: LocationDTO | null;
  readonly journeyIndividualSegment?: unknown;
}

export interface TaxiOrderRequest extends TaxiRouteEstimationRequest {
  readonly bookingId: number | null;
  readonly payment3dSecureState: 'SUCCESSFUL' | null;
  readonly pickUpName: null;
  readonly destinationTitle: null;
  /** What the customer has seen. */
  readonly routeEstimation: TaxiRouteEstimation | null;
  readonly payment3dSecureSuccessUrl: string | null;
  /** "Failed": other orders say "failure". */
  readonly payment3dSecureFailedUrl: string | null;
}

export interface TaxiStatus {
  /** 0 until a taxi has taken the order. A text is the taxi's name. */
  readonly taxiId?: number | string | null;
  readonly taskStatus?: string | null;
  readonly status: 'ACCEPTED' | 'ARRIVAL' | 'OCCUPIED' | 'COMPLETED' | 'CANCELLED' | 'WRONG_TRIP';
  readonly lastChangeTime?: string | null;
  readonly licencePlate?: string | null;
  readonly cancelText?: string | null;
  readonly statusText?: string | null;
  readonly minutesToArrival?: number | null;
}
