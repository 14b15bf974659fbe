import { numberFormat } from './number-format';

/** A price without its sign, for texts that have one: "1.234,50". */
export const amount = numberFormat({ minimumFractionDigits: 2, maximumFractionDigits: 2 });

const euros = numberFormat({ style: 'currency', currency: 'EUR' });

/** A price as every passenger reads it: "1.234,50 €". Null where none is known. */
export function money(price: number, currencyCode?: string | null): string;
export function money(price?: number | null, currencyCode?: string | null): string | null;
export function money(price?: number | null, currencyCode?: string | null): string | null {
  if (typeof price !== 'number') return null;
  if (!currencyCode || currencyCode === 'EUR') return euros(price);
  // The browser throws at what can't be a code, such as "€" or "EURO".
  return /^[a-z]{3}$/i.test(currencyCode)
    ? numberFormat({ style: 'currency', currency: currencyCode })(price)
    : `${amount(price)}\u00a0${currencyCode}`;
}
