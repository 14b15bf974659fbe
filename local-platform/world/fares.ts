import type { RidePrice } from '../../src/app/backend/places/ride-price';
import { invalid, notFound, type Call, type Route } from '../server/http.ts';
import { morlen } from '../town/index.ts';
import { sourceSystemId, spots } from './spots.ts';

const FARES: readonly { fareCode: string; price: number; metres: number }[] = [
  { fareCode: 'Kurzstrecke', price: 1.9, metres: 2_000 },
  { fareCode: 'Preisstufe A', price: 2.8, metres: 7_000 },
  { fareCode: 'Preisstufe B', price: 4.6, metres: Infinity },
];

/** A ride on one line, from one of its stops to another one. */
function price({ query }: Call): RidePrice {
  const text = (key: string) => query.get(key) ?? '';
  const time = text('startLocalDateTime');
  if (Number.isNaN(Date.parse(time))) throw invalid(`"${time}" is no time`);
  const line = morlen().lines.find(({ name }) => name === text('lineName'));
  const at = (key: string) => line?.calls.find(({ stop }) => sourceSystemId(stop) === text(key));
  const [from, to] = [at('startPlaceId'), at('endPlaceId')];
  if (!line || !from || !to || from === to) throw notFound();

  const metres = Math.abs(to.metres - from.metres);
  const fare = FARES.find((one) => metres <= one.metres)!;
  const place = (call: typeof from) => spots().byId.get(Number(call.stop.id))!.place;
  return {
    // Tickets for the regional trains are the railway's own.
    bookable: line.kind !== 'TRAIN',
    price: { price: fare.price },
    fareCode: fare.fareCode,
    ticketTypeId: `EINZEL-${FARES.indexOf(fare) + 1}`,
    startPlace: place(from),
    targetPlace: place(to),
  };
}

export const fareRoutes: readonly Route[] = [['GET', '/corvane/rest/price', price]];
