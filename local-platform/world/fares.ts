import type { RidePrice } from '../../src/app/backend/places/ride-price';
import { invalid, notFound, type Call, type Route } from '../server/http.ts';
import { morlen, type Stop } from '../town/index.ts';
import { sourceSystemId, spots } from './spots.ts';

const SHORT_RIDE = 2_000;
/** By the outermost tariff zone that the ride touches; the first one is for a short ride. */
const FARES = [
  { fareCode: 'Kurzstrecke', price: 1.9 },
  { fareCode: 'Preisstufe A', price: 2.8 },
  { fareCode: 'Preisstufe B', price: 4.1 },
  { fareCode: 'Preisstufe C', price: 5.6 },
];

/** By the outermost zone; a short ride has its own. */
export function fareOf(stops: readonly Pick<Stop, 'zone'>[], metres = Infinity) {
  const level = metres <= SHORT_RIDE ? 0 : Math.max(...stops.map(({ zone }) => zone));
  return { ...FARES[level], ticketTypeId: `EINZEL-${level}` };
}

/** Also of those that the shop doesn't have. */
export const priceOfFare = (fareCode: string): number | undefined =>
  FARES.find((one) => one.fareCode === fareCode)?.price;

/** A ride on one line, from one of its stops to another one. */
function ridePrice({ query }: Call): RidePrice {
  const text = (key: string) => query.get(key) ?? '';
  const time = text('startLocalDateTime');
  if (Number.isNaN(Date.parse(time))) throw invalid(`"${time}" is no time`);
  const line = morlen().lines.find(({ name }) => name === text('lineName'));
  const at = (key: string) => line?.calls.find(({ stop }) => sourceSystemId(stop) === text(key));
  const [from, to] = [at('startPlaceId'), at('endPlaceId')];
  if (!line || !from || !to || from === to) throw notFound();

  const metres = Math.abs(to.metres - from.metres);
  const { price, fareCode, ticketTypeId } = fareOf([from.stop, to.stop], metres);
  const place = (call: typeof from) => spots().byId.get(Number(call.stop.id))!.place;
  return {
    // Tickets for the regional trains are the railway's own.
    bookable: line.kind !== 'TRAIN',
    price: { price },
    fareCode,
    ticketTypeId,
    startPlace: place(from),
    targetPlace: place(to),
  };
}

export const fareRoutes: readonly Route[] = [['GET', '/corvane/rest/price', ridePrice]];
