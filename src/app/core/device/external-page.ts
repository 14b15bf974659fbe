import { AppConfig } from '../config/app-config';
import { parseUrl } from '../http/parse-url';

/**
 * Returns the URL if it is safe to open, else "about:blank". A "javascript:" URL, for example, could access
 * the app's data. Allows "http:" only if the app itself uses it.
 */
export function safeExternalUrl(url: string): string {
  const own = AppConfig.CV_WEB_HOST;
  const protocol = parseUrl(url, own)?.protocol;
  return protocol === 'https:' || protocol === new URL(own).protocol ? url : 'about:blank';
}

/** Opens a page in a new window. Call it directly in a click handler, or browsers block the pop-up. */
export function openExternalPage(url: string): void {
  if (CORDOVA) window.open(safeExternalUrl(url), '_system');
  else window.open(safeExternalUrl(url), '_blank', 'noopener');
}
