import type { JourneySegment } from '../../backend/journeys/journey';
import { numberFormat } from '../../core/formats/number-format';
import type { TextPipe } from '../../core/text/text.pipe';
import { MINUTE } from '../../core/time/durations';
import { durationOf } from './legs';

const formatInteger = numberFormat({ maximumFractionDigits: 0 });

/** Minutes without their unit. */
export function legDuration(leg: JourneySegment, text: TextPipe): string {
  const duration = durationOf(leg) ?? 0;
  return duration > 0 && duration < MINUTE
    ? text.transform('CONNECTION_DETAILS_LESS_THAN_1_MINUTE', '< 1')
    : formatInteger(duration / MINUTE);
}
