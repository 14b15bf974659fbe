import examples from 'libphonenumber-js/mobile/examples';
import {
  AsYouType,
  CountryCode,
  getCountries,
  getCountryCallingCode,
  getExampleNumber,
  isSupportedCountry,
  parsePhoneNumberFromString,
} from 'libphonenumber-js/max';

export type { CountryCode };

export interface PhoneInputValue {
  /** As it was typed. */
  readonly number: string;
  /** +49 1512 3456789 */
  readonly internationalNumber: string;
  /** +4915123456789 */
  readonly e164Number: string;
}

/** A complete number of the country, or of the one whose dial code it begins with. */
export function phoneNumber(text: string, country: CountryCode): PhoneInputValue | null {
  const phone = parsePhoneNumberFromString(text, country);
  if (!phone?.isValid()) return null;
  return {
    number: text,
    internationalNumber: phone.formatInternational(),
    e164Number: phone.number,
  };
}

/** The country that the dial code of a number names, also before the number is complete. */
export function countryOf(text: string, country: CountryCode): CountryCode {
  const typed = new AsYouType(country);
  typed.input(text);
  return typed.getCountry() ?? country;
}

/** The same number with another country's dial code. */
export function movedTo(text: string, from: CountryCode, to: CountryCode): string {
  const national = parsePhoneNumberFromString(text, from)?.nationalNumber;
  return national ? `+${getCountryCallingCode(to)} ${national}` : '';
}

export const exampleOf = (country: CountryCode): string =>
  getExampleNumber(country, examples)?.formatInternational() ?? '';

export interface Country {
  readonly code: CountryCode;
  readonly name: string;
  readonly dialCode: string;
}

/** Those offered, in their order; without any all there are, by name. */
export function countries(language: string, offered: readonly string[] = []): Country[] {
  const names = new Intl.DisplayNames(language, { type: 'region' });
  const country = (code: CountryCode): Country => ({
    code,
    name: names.of(code) ?? code,
    dialCode: `+${getCountryCallingCode(code)}`,
  });
  const codes = offered
    .map((code) => code.toUpperCase())
    .filter((code) => isSupportedCountry(code));
  if (codes.length) return codes.map(country);
  return getCountries()
    .map(country)
    .sort((a, b) => a.name.localeCompare(b.name, language));
}

/** Those whose code or name was typed, the likeliest first. */
export function search(list: readonly Country[], text: string): readonly Country[] {
  const wanted = plain(text.trim());
  if (!wanted) return list;
  const byCode = list.filter(({ code }) => plain(code) === wanted);
  const byBeginning = list.filter(({ name }) => plain(name).startsWith(wanted));
  const byName = list.filter(({ name }) => plain(name).includes(wanted));
  return [...new Set([...byCode, ...byBeginning, ...byName])];
}

/** So that "osterreich" finds Österreich. */
const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
