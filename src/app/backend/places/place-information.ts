import type { Booking } from '../bookings/booking';
import type { RouteInformation } from '../vehicles/free-floating-vehicle';

/** What is going on at a place: the record carries the availability that fits its kind. */
export interface PlaceInformation {
  readonly departures?: PlaceDepartures | null;
  readonly sharingAvailability?: SharingStationAvailabilityDTO | null;
  readonly parkingAvailability?: ParkingAvailability | null;
  readonly bikeBoxAvailability?: BikeBoxAvailabilityDTO | null;
  /** The way from the passenger's position, when it was sent. */
  readonly routeInformation?: RouteInformation | null;
}

export interface PlaceDepartures {
  readonly departures: readonly { readonly stopPrediction: StopPrediction }[];
}

export interface StopPrediction {
  readonly tripId: string;
  readonly lineId: string;
  readonly lineName: string;
  readonly destinationText: string;
  /** "BUS", "STRASSENBAHN", "S_BAHN", "RAILWAY" and others. */
  readonly mobilityType: string;
  /** Epoch milliseconds, as are all times here. */
  readonly plannedTime: number;
  /** Absent where nobody knows better than the timetable. */
  readonly actualTime?: number | null;
  readonly track?: string | null;
  readonly cancelled?: boolean | null;
}

/** Here and below a count is null where nobody knows it. */
export interface SharingStationAvailabilityDTO {
  readonly availableVehicles: number | null;
  /** Free slots to return a vehicle to. Not every station tells. */
  readonly availableSpaces?: number | null;
  readonly vehicles?: readonly StationVehicle[] | null;
}

export interface StationVehicle {
  readonly id: string;
  readonly name: string | null;
  readonly vehicleId: string;
  readonly vehicleName: string;
  readonly vehicleType: string;
  readonly providerName: string;
  /** "electric", or anything else. */
  readonly engineType?: string | null;
  readonly offersSOC?: boolean | null;
  /** Per cent. */
  readonly stateOfCharge?: number | null;
  /** Kilometres. */
  readonly latestRange?: number | null;
  readonly latestRangeTimestamp?: string | null;
  readonly vehicleClassDTO?: VehicleClass | null;
  readonly latitude: number;
  readonly longitude: number;
}

export interface VehicleClass {
  readonly name: string;
  readonly brand: string;
  readonly electric: boolean;
  readonly chargingTimeInHours?: number | null;
  /** Kilowatt hours. */
  readonly batteryCapacity?: number | null;
  readonly size?: string | null;
  readonly seatCount?: number | null;
  readonly rangeInKM?: number | null;
}

export interface ParkingAvailability {
  readonly availableCapacity: number | null;
  readonly parkingCapacity: number | null;
  readonly availableChargingCapacity: number | null;
  readonly chargingCapacity: number | null;
  readonly availableBikeParkingCapacity: number | null;
  readonly bikeParkingCapacity: number | null;
}

export interface BikeBoxAvailabilityDTO {
  readonly availableSpaces: number | null;
  readonly totalSpaces: number | null;
  /** Offers for the start that was asked for. */
  readonly availableTickets?: readonly BikeBoxTicket[] | null;
}

export interface BikeBoxTicket {
  readonly ticketName: string;
  readonly ticketText: string;
  /** Euros. */
  readonly price: number;
  readonly startDateTime: string;
  readonly endDateTime: string;
  readonly externalId: string;
  readonly visibility: 'VISIBLE' | 'GREYED_OUT';
}

/** One place of a request for many; without times it asks about now. */
export interface AvailabilityRequest {
  readonly placeId: number;
  /** Unix seconds. */
  readonly startTime?: number | null;
  readonly endTime?: number | null;
  readonly startLocalDateTime?: string | null;
  readonly endLocalDateTime?: string | null;
}

export interface AvailabilityRequests {
  readonly availabilityRequestDTOS: readonly AvailabilityRequest[];
}

export interface PlaceInformations {
  /** By the place's id. */
  readonly placeInformations: Readonly<Record<string, PlaceInformation>>;
}

/** When a vehicle of a station is taken. */
export interface VehicleCalendar {
  readonly vehicle: CalendarVehicle;
  readonly calendarEntries: readonly CalendarEntry[];
}

export interface CalendarVehicle {
  /** What a booking names it by. */
  readonly identifier: string;
  readonly name: string;
  readonly vehicleClass?: VehicleClass | null;
  /** Kilometres. */
  readonly latestRange?: number | null;
  readonly latestRangeTimestamp?: string | null;
}

export interface CalendarEntry {
  /** Epoch milliseconds, or ISO 8601. */
  readonly fromDate: number | string;
  readonly toDate: number | string;
  /** Only the customer's own bookings say more than that somebody has it. */
  readonly bookingDTO?: Booking | null;
}
