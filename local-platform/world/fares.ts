import { morlen, type Stop } from '../town/index.ts';

const SHORT_RIDE = 2_000;
/** By the outermost tariff zone that the ride touches; the first one is for a short ride. */
const FARES = [
  { fareCode: 'Kurzstrecke', price: 1.9 },
  { fareCode: 'Preisstufe A', price: 2.8 },
  { fareCode: 'Preisstufe B', price: 4.1 },
  { fareCode: 'Preisstufe C', price: 5.6 },
];

/** The fare by the outermost zone; a short ride has its own. */
export function fareOf(stops: readonly Pick<Stop, 'zone'>[], metres = Infinity) {
  const level = metres <= SHORT_RIDE ? 0 : Math.max(...stops.map(({ zone }) => zone));
  return { ...FARES[level], ticketTypeId: `EINZEL-${level}` };
}

/** A ride on one line, on the shortest that calls at both stops: it costs what was offered. */
export function fareBetween(from: Stop, to: Stop) {
  const ways = morlen().lines.flatMap(({ calls }) => {
    const [begin, end] = [from, to].map((stop) => calls.find((call) => call.stop === stop));
    return begin && end ? Math.abs(end.metres - begin.metres) : [];
  });
  return fareOf([from, to], Math.min(...ways));
}

/** The price of any fare, also of one that the shop doesn't sell. */
export const priceOfFare = (fareCode: string): number | undefined =>
  FARES.find((one) => one.fareCode === fareCode)?.price;
