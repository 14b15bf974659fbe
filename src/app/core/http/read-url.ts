/** Null for what is no address. `URL.canParse` is missing on iPhones that stay at iOS 16. */
export function readUrl(address: string, base?: string): URL | null {
  try {
    return new URL(address, base);
  } catch {
    return null;
  }
}
