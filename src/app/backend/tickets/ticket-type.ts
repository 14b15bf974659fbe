import type { CardCheck } from '../bookings/booking-requests';
import type { Place } from '../places/place';
import type { HeaderLogoType, Ticket, TicketUserType } from './ticket';

/** "GREYED_OUT" is listed and can't be chosen, "NOT_AVAILABLE" isn't even listed. */
export type TicketVisibility = 'VISIBLE' | 'GREYED_OUT' | 'NOT_AVAILABLE';

/** A ticket on offer. */
export interface TicketType {
  /** Name and key in one. */
  readonly ticketName: string;
  readonly ticketText?: string | null;
  readonly validityText?: string | null;
  /** The tariff's rules. */
  readonly link?: string | null;
  readonly validityInMinutes?: number | null;
  /** A fixed begin, as in "24.12.2030 18:00". */
  readonly validityStartDateTime?: string | null;
  /** From when to when it is good on each day, as in "09:00". */
  readonly staticValidityStartTime?: string | null;
  readonly staticValidityEndTime?: string | null;
  readonly startAreaRequired?: boolean | null;
  readonly startStopRequired?: boolean | null;
  readonly destinationAreaRequired?: boolean | null;
  readonly relationRequired?: boolean | null;
  readonly pricelevel?: string | null;
  /** The most tickets for each kind of person; none without a number. */
  readonly maxParallelTickets?: number | null;
  /** With more than one it is bought first, and validated ride by ride. */
  readonly maxNumOfValidations?: number | null;
  /** Euros; null when there is none for this kind of person. */
  readonly priceAdult: number | null;
  readonly priceChild: number | null;
  readonly priceOther: number | null;
  readonly subscription?: boolean | null;
  readonly subscriptionPresale?: boolean | null;
  /** What the price is for: "WEEK", "YEAR", or else a month. */
  readonly subscriptionTimePeriod?: string | null;
  readonly buyInAdvanceDays?: number | null;
  /** Without one it is visible. */
  readonly visibility?: TicketVisibility | null;
  readonly headerLogoType?: HeaderLogoType | null;
  readonly showCancelOldSubscriptionInfo?: boolean | null;
}

/** How many tickets for each kind of person; null where there is no price for it. */
export interface TicketCounts {
  readonly numAdults: number | null;
  readonly numChildren: number | null;
  readonly numOther: number | null;
}

/** What was last chosen in the shop. An area that isn't chosen is null, never missing. */
export interface TicketShopPersistedSettings extends TicketCounts {
  readonly ticket: TicketType;
  readonly startPlace: Place | null;
  readonly startArea: string | null;
  readonly destinationArea: string | null;
  /** When it was written, in epoch milliseconds. */
  readonly creationTimeStamp: number;
}

export interface LastBoughtTicket {
  readonly ticketType: TicketType;
  readonly userType: TicketUserType;
}

export interface SubscriptionStartOptions {
  /** As in "31/12/2025". */
  readonly possibleStartDates: readonly string[];
  /** The subscription can also begin at once. */
  readonly now: boolean;
}

/** From where to where a price level reaches. */
export interface TicketRelation {
  readonly relationNumber: number | string;
}

/** Where a ride begins and how far it goes: the same for a purchase and for a validation. */
export interface TicketRide {
  readonly startArea: string | null;
  readonly destinationArea: string | null;
  readonly stopId: number | string | null;
  /** "Morlen, Markt" */
  readonly stopName: string | null;
  readonly departureLocalDateTime: string | null;
  readonly relationNumber: number | string | null;
  readonly pricelevel: string | null;
  readonly tariffAreas: null;
}

export interface TicketBuyRequest extends TicketRide, CardCheck {
  readonly ticketName: string;
  readonly sourceSystemId: string | null;
  readonly numAdults: number;
  readonly numChildren: number;
  readonly numOther: number;
  /** Rides are validated later. */
  readonly noValidation: boolean;
}

export type TicketValidationRequest = TicketRide;

/** One ticket for each person; or the payment provider's page, which comes first. */
export type TicketBuyAnswer =
  readonly Ticket[] | { readonly id: number; readonly authorizationPageUrl: string };
