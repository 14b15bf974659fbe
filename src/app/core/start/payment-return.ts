/** In the store of a payment page's window: the channel on which the app waits for its result. */
export const PAYMENT_CHANNEL = 'payment-page';

/**
 * How a payment page has ended, by the app's own address that it leads to; null for any other page of
 * the app. What follows a "?" doesn't count.
 */
export function paymentResult(address: string): boolean | null {
  const { pathname, hash } = new URL(address);
  const route = pathname + hash.split('?')[0];
  if (route.includes('/succesful')) return true;
  return route.includes('/failure') ? false : null;
}

/** Whether the app starts in a window that only had to come back from its payment page. */
export function returnsFromPayment(): boolean {
  const result = paymentResult(location.href);
  const channel = result !== null && sessionStorage.getItem(PAYMENT_CHANNEL);
  if (!channel) return false;
  sessionStorage.removeItem(PAYMENT_CHANNEL);
  new BroadcastChannel(channel).postMessage(result);
  close();
  return true;
}
