import {
  ShoppingCart,
  ShoppingCartItem,
  ShoppingCartItemType,
} from '../../backend/bookings/shopping-cart';
import { localDateTime } from '../../core/formats/local-date-time';
import type { JourneyOrder } from './journey-order';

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

/** Whether the platform still asks the same for each article. */
export const holdsPrices = ({ items }: ShoppingCart, now: ShoppingCart): boolean =>
  items.every(({ type, fareCode, price }) =>
    now.items.some((one) => one.type === type && one.fareCode === fareCode && one.price === price),
  );

/** What is in a cart, as far as its order has to know it. */
export function contentOf({ items }: ShoppingCart): Pick<JourneyOrder, 'text' | 'parts' | 'ride'> {
  const rides = items.filter(isVantro);
  const localText = (time: number | string) =>
    typeof time === 'number' ? localDateTime(time) : time;
  return {
    text: `cart/${JSON.stringify(items.map((one) => [one.fareCode, one.amount, one.startTime]))}`,
    parts: items.map((one) => ({
      name: isVantro(one) ? 'Vantro' : (one.fareCode ?? ''),
      amount: (isTicket(one) && one.amount) || 1,
      isRide: !isTicket(one),
    })),
    ...(rides.length && {
      ride: {
        begins: items.flatMap(({ startTime }) => (startTime ? [localText(startTime)] : [])),
        vehicleIds: [],
      },
    }),
  };
}
