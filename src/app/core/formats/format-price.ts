import { numberFormat } from './number-format';

/** Formats a price without its currency symbol: "1.234,50". */
export const formatAmount = numberFormat({ minimumFractionDigits: 2, maximumFractionDigits: 2 });

const euros = numberFormat({ style: 'currency', currency: 'EUR' });

/** Formats a price: "1.234,50 €". Returns null if there is none. */
export function formatPrice(price: number, currencyCode?: string | null): string;
export function formatPrice(price?: number | null, currencyCode?: string | null): string | null;
export function formatPrice(price?: number | null, currencyCode?: string | null): string | null {
  if (typeof price !== 'number') return null;
  if (!currencyCode || currencyCode === 'EUR') return euros(price);
  // Browsers throw for invalid currency codes, such as "€" or "EURO".
  return /^[a-z]{3}$/i.test(currencyCode)
    ? numberFormat({ style: 'currency', currency: currencyCode })(price)
    : `${formatAmount(price)}\u00a0${currencyCode}`;
}
