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
  /** Epoch milliseconds; none for now. */
  readonly orderTime: number | null;
  readonly orderLocalDateTime: string | null;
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
  readonly routeEstimation: TaxiRouteEstimation;
  readonly payment3dSecureSuccessUrl: string;
  /** "Failed": other orders say "failure". */
  readonly payment3dSecureFailedUrl: string;
}

export interface TaxiStatus {
  readonly taxiId?: string | null;
  readonly taskStatus?: string | null;
  readonly status: 'ACCEPTED' | 'ARRIVAL' | 'OCCUPIED' | 'COMPLETED' | 'CANCELLED' | 'WRONG_TRIP';
  readonly lastChangeTime?: number | null;
  readonly licencePlate?: string | null;
  readonly cancelText?: string | null;
  readonly statusText?: string | null;
  readonly minutesToArrival?: number | null;
}
