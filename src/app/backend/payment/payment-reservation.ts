/** What is reserved on the customer's card before a check-in. */
export interface PaymentReservation {
  readonly numAdults: number;
  readonly numChildren: number;
  readonly numBikes: number;
  readonly numAnimals: number;
  /** Routes of the app, to which the payment page leads back. */
  readonly payment3dSecureSuccessUrl: string;
  readonly payment3dSecureFailureUrl: string;
  readonly count?: number;
}

export interface PaymentReservationResult {
  /** Only with "OK" the amount is reserved. */
  readonly status: string;
  /** The page that the customer has to pass first, if any. */
  readonly authorizationPageUrl?: string | null;
}
