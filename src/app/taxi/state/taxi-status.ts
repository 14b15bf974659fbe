import type { TaxiStatus } from '../../backend/taxi/taxi';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** What an answer says, and when it was given. */
export interface ToldStatus {
  readonly status: TaxiStatus;
  readonly at: number;
}

export const isEnd = (status: TaxiStatus['status']): boolean =>
  status === 'COMPLETED' || status === 'CANCELLED';

type Words = readonly [key: string, german: string];

export interface TaxiStage {
  readonly look?: 'confirmed' | 'active';
  readonly words: Words;
}

const ORDERED: TaxiStage = {
  look: 'confirmed',
  words: ['TAXI_BOTTOM_SHEET_STATUS_ACCEPTED', 'Bestellt'],
};

const STAGES: Readonly<Partial<Record<TaxiStatus['status'], TaxiStage>>> = {
  ARRIVAL: { look: 'confirmed', words: ['TAXI_BOTTOM_SHEET_STATUS_ARRIVAL', 'Bestellt'] },
  OCCUPIED: { look: 'active', words: ['TAXI_BOTTOM_SHEET_STATUS_OCCUPIED', 'Aktiv'] },
  // Its dialog comes only once, and the taxi stays until it is cancelled.
  WRONG_TRIP: {
    words: ['TAXI_BOOKING_STATUS_ERROR_WRONG_TRIP_TITLE', 'Kunde nicht auffindbar'],
  },
};

export const taxiStage = (status?: TaxiStatus): TaxiStage =>
  (status && STAGES[status.status]) ?? ORDERED;

/** By its plate, or by a name; a mere number says nothing to who looks for it. */
export function taxiName({ licencePlate, taxiId }: TaxiStatus): string | null {
  if (licencePlate) return licencePlate;
  return taxiId && typeof taxiId !== 'number' ? `Taxi-ID ${taxiId}` : null;
}

/**
 * Minutes until the taxi comes, or else what is known of that. Until the taxi itself says more, the time
 * of its booking (`begin`) counts.
 */
export function arrivalOf(
  told: ToldStatus | undefined,
  begin: number,
  now: Date,
): number | 'later' | 'unknown' | 'past' {
  const minutes = told && minutesToArrival(told, now);
  if (minutes) return minutes;
  if (told && told.status.status !== 'ACCEPTED') return 'past';
  const wait = begin - now.getTime();
  if (wait >= HOUR) return 'later';
  return wait > 0 ? Math.ceil(wait / MINUTE) : 'unknown';
}

/** Counts on while no newer answer comes; null when nobody knows. */
function minutesToArrival({ status, at }: ToldStatus, now: Date): number | null {
  const { minutesToArrival: told } = status;
  if (!told) return null;
  const passed = Math.max(0, Math.floor((now.getTime() - at) / MINUTE));
  return told > passed ? told - passed : null;
}
