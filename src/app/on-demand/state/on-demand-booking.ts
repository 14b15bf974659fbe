import type { OnDemandProvider } from '../../backend/on-demand/on-demand';
import type { Place } from '../../backend/places/place';
import type { BookingOption } from '../../core/options/booking-option';

/** What the passenger has chosen of an option. */
export type ChosenOption = Pick<BookingOption, 'id' | 'count' | 'type' | 'text'>;

/** A ride that the passenger prepares. Each change is a new record. */
export interface OnDemandBooking {
  readonly start?: Place | null;
  readonly end?: Place | null;
  /** One of both: when to leave, or by when to be there. */
  readonly departureDateTime?: Date | null;
  readonly arrivalDateTime?: Date | null;
  readonly selectedPersons: readonly ChosenOption[];
  readonly selectedBookings: readonly ChosenOption[];
  readonly hasSeverelyHandicappedPass: boolean;
}

/** How many may ride; absent without a limit. */
export interface PassengerConfig {
  readonly maxAdults?: number;
  readonly maxChildren?: number;
  readonly maxPassengers?: number;
}

/** What waits for a login, and with whom the ride was to be. */
export interface SavedOnDemandBooking {
  readonly provider?: OnDemandProvider | null;
  readonly onDemandBooking?: OnDemandBooking | null;
}

/** Empty where nothing was saved, null where it can't be read. Times come back as times. */
export function readSavedBooking(text: string | null): SavedOnDemandBooking | null {
  const time = (key: string, value: unknown): unknown =>
    key.endsWith('DateTime') && typeof value === 'string' ? new Date(value) : value;
  try {
    return text === null ? {} : (JSON.parse(text, time) as SavedOnDemandBooking);
  } catch {
    return null;
  }
}
