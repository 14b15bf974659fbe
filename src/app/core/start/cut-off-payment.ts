const KEY = 'payment-page-open';

/** In a browser each window has its own: another one may still wait for its page. */
const store = () => (CORDOVA ? localStorage : sessionStorage);

/** Whether a payment page lies before the app, which may not live to see its end. */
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
