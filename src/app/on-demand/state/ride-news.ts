import type { OnDemandRide } from '../../backend/on-demand/on-demand';

/** What is done for a ride. What a customer leaves behind is given back without a question. */
export type RideStep = 'ask' | 'book' | 'cancel' | 'giveBack';

/** What becomes of a ride. Each is told once. */
export type RideNews =
  | { readonly is: 'booked' | 'cancelled' | 'givenBack' }
  /** When the customer had left before he could hear it. */
  | { readonly is: 'bookedMeanwhile'; readonly ride: OnDemandRide }
  /** By the provider, or on another device. */
  | { readonly is: 'ended'; readonly ride: OnDemandRide }
  /** Nobody has booked it in time. */
  | { readonly is: 'expired' }
  /** A step without an answer may have been done. */
  | { readonly is: 'refused' | 'unanswered'; readonly step: RideStep; readonly error: unknown };
