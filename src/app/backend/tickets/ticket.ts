/** Epoch milliseconds, or a date as text. */
export type PointInTime = number | string;

export const TicketUserType = { ADULT: 'ADULT', CHILD: 'CHILD', OTHER: 'OTHER' } as const;
export type TicketUserType = (typeof TicketUserType)[keyof typeof TicketUserType];

/** Special kinds of tickets that ask for a logo of their own. */
export const HeaderLogoType = { DEUTSCHLAND_TICKET: 'DEUTSCHLAND_TICKET' } as const;
export type HeaderLogoType = (typeof HeaderLogoType)[keyof typeof HeaderLogoType];

/** A ticket that somebody has bought, for one person. */
export interface Ticket {
  readonly id: number;
  /** The `ticketName` of its type; its first word is the ticket's class. */
  readonly name: string;
  readonly displayName: string;
  readonly userType?: TicketUserType | null;
  readonly pricelevel?: string | null;
  /** From where to where, in words. */
  readonly relationText?: string | null;
  /** How many rides it is good for. */
  readonly maxNumberOfValidations: number;
  readonly validations?: readonly TicketValidation[] | null;
  /** Until when a ride can be validated. */
  readonly expirationDate?: PointInTime | null;
  readonly creationDate?: PointInTime | null;
  readonly totalCharge?: { readonly price: number; readonly currencyCode: string } | null;
  readonly cancelled?: boolean | null;
  readonly headerLogoType?: HeaderLogoType | null;
  readonly user?: {
    readonly title?: string | null;
    readonly firstname?: string | null;
    readonly lastname?: string | null;
    readonly birthdate?: PointInTime | null;
  } | null;

  /** One period of a subscription; all periods of it have the same contract. */
  readonly subscription?: boolean | null;
  readonly subscriptionContractId?: number | null;
  readonly subscriptionTicketValidFrom?: PointInTime | null;
  readonly subscriptionTicketValidTo?: PointInTime | null;
  readonly subscriptionStart?: PointInTime | null;
  /** Once the subscription has been cancelled. */
  readonly subscriptionEnds?: PointInTime | null;
  /** Ordered before the sale has begun, and valid from then on. */
  readonly subscriptionPresale?: boolean | null;
  readonly orderLastPossibleCancellationDate?: PointInTime | null;
  /** The day of the next debit. */
  readonly subscriptionNextTicketGenerationOn?: PointInTime | null;
  /** Set when the subscription goes on by itself. */
  readonly subscriptionAutoRenewalOnDay?: number | null;
}

/** One ride, or one period of use. */
export interface TicketValidation {
  readonly validationId: number | string;
  /** All three in epoch milliseconds. */
  readonly creationDate: number;
  readonly validFrom: number;
  /** Without one it is valid for a day. */
  readonly validTo?: number | null;
  readonly fromPlace?: string | null;
  readonly toPlace?: string | null;
  /** Said in place of start and destination. */
  readonly tariffAreas?: string | null;
  readonly cancelled?: boolean | null;
  readonly expired?: boolean | null;
  readonly ticketDescription?: string | null;
  readonly barcode?: TicketBarcode | null;
}

/** Pictures are PNG files in Base64. */
export interface TicketBarcode {
  readonly imageData: string;
  readonly alphanumericCode?: string | null;
  readonly primaryLogoImageData?: string | null;
  readonly secondaryLogoImageData?: string | null;
}

/** What one card shows, and the full-screen ticket. A subscription may still have no validation. */
export interface ValidatedTicket {
  readonly ticket: Ticket;
  readonly validation: TicketValidation | null;
}

export interface TicketListResponse {
  readonly dtos?: readonly Ticket[] | null;
}

export interface SubscriptionCancelInfo {
  /** The day on which the subscription would end. */
  readonly nextPossibleCancellationDate: PointInTime;
}
