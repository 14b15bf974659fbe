/** Returns null for an invalid URL. Replaces `URL.canParse`, which is missing in iOS 16. */
export function parseUrl(url: string, base?: string): URL | null {
  try {
    return new URL(url, base);
  } catch {
    return null;
  }
}
