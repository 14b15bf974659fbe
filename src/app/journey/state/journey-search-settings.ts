import type { JourneySearchParams } from '../../backend/journeys/journey-search';
import type { Place } from '../../backend/places/place';

/** A search as it was last made, with the switches of the search page. */
export interface JourneySearchSettings {
  /** The time is that of the departure. */
  readonly isStartTime: boolean;
  readonly hasBikeSharing?: boolean;
  readonly hasCarSharing?: boolean;
  readonly hasPublicTransport?: boolean;
  readonly searchParams: JourneySearchParams;
}

/** The same for tenants with `HAS_JOURNEY_SEARCH_V2`, where filters take the place of the switches. */
export interface JourneySearchSettingsV2 {
  readonly formData?: JourneySearchFormData;
  readonly isStartTime: boolean;
  readonly searchParams: JourneySearchParams;
}

/** What a passenger fills in to search. */
export interface JourneySearchFormData {
  readonly startPlace?: Place | null;
  readonly endPlace?: Place | null;
  readonly isStartTime?: boolean;
  /** Epoch milliseconds. */
  readonly time?: number | null;
  /** For the on-demand bus. */
  readonly personCount?: number | null;
  readonly babyStroller?: boolean;
  readonly wheelchair?: boolean;
}

/** A way that was searched before. */
export interface FrequentJourneySearch {
  readonly startPlace: Place;
  readonly endPlace: Place;
  readonly timesSearched: number;
  /** Epoch milliseconds. */
  readonly lastSearchTimestamp: number;
}
