import { AppConfig } from '../config/app-config';
import { readUrl } from '../http/read-url';

/**
 * An address that somebody else has told the app to open, if it is that of a page. Anything else could
 * run in the app with all that it knows: an empty page opens instead. Only an installation that has
 * no https itself opens pages without it.
 */
export function outsidePage(address: string): string {
  const own = AppConfig.CV_WEB_HOST;
  const protocol = readUrl(address, own)?.protocol;
  return protocol === 'https:' || protocol === new URL(own).protocol ? address : 'about:blank';
}

/** Opens a page beside the app. Call it within a tap: later, browsers take the window for advertising. */
export function openOutsidePage(address: string): void {
  if (CORDOVA) window.open(outsidePage(address), '_system');
  else window.open(outsidePage(address), '_blank', 'noopener');
}
