import { map, Observable } from 'rxjs';

import {
  ShoppingCart,
  ShoppingCartItem,
  ShoppingCartItemType,
} from '../../backend/bookings/shopping-cart';
import type { NewPrice } from './journey-order';

export const isTicket = ({ type }: ShoppingCartItem): boolean =>
  type === ShoppingCartItemType.PUBLIC_TRANSPORT;
export const isVantro = ({ type }: ShoppingCartItem): boolean =>
  type === ShoppingCartItemType.VANTRO;

/** Of one row. The fee for a stop doesn't depend on how many get on there. */
export const priceOf = (item: ShoppingCartItem): number =>
  item.price * (isTicket(item) ? (item.amount ?? 1) : 1);

/** To the cent: sums of prices are not. */
export const totalOf = ({ items }: ShoppingCart): number =>
  Math.round(items.reduce((sum, item) => sum + priceOf(item), 0) * 100) / 100;

/** Two rides of a kind may cost differently: only then their times tell which is which. */
function priceIn({ items }: ShoppingCart, { type, fareCode, startTime }: ShoppingCartItem) {
  const alike = items.filter((one) => one.type === type && one.fareCode === fareCode);
  const same = alike.find((one) => one.startTime === startTime);
  const isOnePrice = alike.every(({ price }) => price === alike[0].price);
  return (same ?? (isOnePrice ? alike[0] : undefined))?.price;
}

/**
 * What the customer has put together, at the platform's prices of now; what the platform itself
 * proposes where it no longer has one of the articles.
 */
export function pricedAnew(cart: ShoppingCart, now: ShoppingCart): ShoppingCart {
  const items = cart.items.flatMap((item) => {
    const price = priceIn(now, item);
    return price === undefined ? [] : [{ ...item, price }];
  });
  return items.length === cart.items.length ? { ...now, items } : now;
}

/** For the order of a cart. */
export const newPriceOf = (
  seen: ShoppingCart,
  now$: Observable<ShoppingCart>,
): Observable<NewPrice | null> =>
  now$.pipe(
    map((now) => {
      const isSame = seen.items.every((item) => priceIn(now, item) === item.price);
      return isSame ? null : { price: totalOf(pricedAnew(seen, now)), cart: now };
    }),
  );
