import type { Booking } from '../bookings/booking';

// Amounts are euros; credits are negative.

/** What a coupon or a tariff still gives. */
export interface UnusedQuota {
  /** "AMOUNT": `value` is money. */
  readonly unit: string;
  readonly value: number;
  /** Null: good for every kind of transport. */
  readonly mobilityType?: string | null;
  readonly validTo?: string | null;
}

/** One means of transport; without one it only holds what is good for all of them. */
export interface CostControlMobilityTypeDTO {
  readonly mobilityType?: string | null;
  readonly totalCharge?: number | null;
  readonly unusedCouponQuotas?: readonly UnusedQuota[] | null;
  readonly unusedTariffQuotas?: readonly UnusedQuota[] | null;
  readonly unusedDistanceQuota?: number | null;
  readonly unusedTimeQuota?: number | null;
}

export interface CostControlOverview {
  readonly totalCharge?: number | null;
  /** What the customer is shown as his costs; none without any use. */
  readonly charge?: number | null;
  readonly costControlMobilityTypeDTOS?: readonly CostControlMobilityTypeDTO[] | null;
}

export interface CostControlDetails {
  readonly mobilityType: string;
  readonly totalCharge: number;
  readonly numberOfUsages: number;
  /** Kilometres. */
  readonly usageDistance?: number | null;
  /** Minutes. */
  readonly usageTime?: number | null;
  readonly numberOfCancellations: number;
  /** An amount for each kind of charge, in the order in which they are shown. */
  readonly costMap?: Readonly<Record<string, number>> | null;
  readonly unusedTariffQuotas?: readonly UnusedQuota[] | null;
  readonly unusedCouponQuotas?: readonly UnusedQuota[] | null;
  readonly bookingDetails?: readonly Booking[] | null;
}

export interface Invoice {
  readonly id: number;
  readonly creationDate: string;
  readonly totalAmount: number;
}

export interface ContractInformation {
  readonly currentContractName: string;
  /** Only while a change is ahead. */
  readonly nextContractName?: string | null;
  /** A day as it is shown. */
  readonly nextContractValidFrom?: string | null;
}

/** Names of tariffs that can be added to the contract, or taken out of it. */
export interface AvailableTariffs {
  readonly addable?: readonly string[] | null;
  readonly removable?: readonly string[] | null;
}

/** Names of tariffs to which the customer can change. */
export interface ChangeableTariffs {
  readonly changeable?: readonly string[] | null;
}
