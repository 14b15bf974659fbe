const KEY = 'payment-page-open';

/** In a browser each window has its own note: another window may still wait for its payment page. */
const store = () => (CORDOVA ? localStorage : sessionStorage);

/** Notes whether a payment page covers the app, which may not live to see how that page ends. */
export function rememberPaymentPage(isOpen: boolean): void {
  try {
    if (isOpen) store().setItem(KEY, 'true');
    else store().removeItem(KEY);
  } catch {
    // a device that keeps nothing
  }
}

/** Whether the app's last run ended before a payment page did. Says it once. */
export function wasPaymentCutOff(): boolean {
  try {
    const isCutOff = store().getItem(KEY) !== null;
    store().removeItem(KEY);
    return isCutOff;
  } catch {
    return false;
  }
}
