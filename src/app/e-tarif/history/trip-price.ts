import type { CiboTripTicket } from '../../backend/e-tarif/cibo-trip-ticket';

/** The platform tells a discount with either sign, and not always all amounts. */
export function discountOf({ discount }: Pick<CiboTripTicket, 'discount'>): number {
  return Math.abs(discount ?? 0);
}

/** What the trip would have cost without its discount; 0 where it had none. */
export function subTotalOf(
  trip: Partial<CiboTripTicket> & Pick<CiboTripTicket, 'discount'>,
): number {
  if (!discountOf(trip)) return 0;
  const { myPrice, totalBikesPrice, totalChildsPrice, additionalAdultsPrice } = trip;
  return [myPrice, totalBikesPrice, totalChildsPrice, additionalAdultsPrice].reduce<number>(
    (sum, price) => sum + (price ?? 0),
    0,
  );
}
