import type { BookingOption } from '../../core/options/booking-option';

type Counted = Pick<BookingOption, 'count' | 'counterConfig' | 'text' | 'type'>;

/** "2x Kinder ausgewählt", in the words that a counter reads out, or just what was chosen. */
export function getBookingOptionText({ count, counterConfig, text, type }: Counted): string {
  if (count <= 0) return '';
  if (type !== 'countable') return text;
  const words = counterConfig?.srConfig;
  return `${count}x ${(count === 1 ? words?.text : words?.textPlural) ?? text}`;
}

/** What was chosen of some options, in one line; the fallback when there is nothing. */
export function createSubLabel(
  options: readonly (Counted | null | undefined)[],
  fallback: string,
): string {
  const chosen = options.flatMap((option) => (option?.count ? [getBookingOptionText(option)] : []));
  return chosen.filter(Boolean).join(', ').trimEnd() || fallback;
}
