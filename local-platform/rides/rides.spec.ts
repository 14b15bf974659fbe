import type { Booking } from '../../src/app/backend/bookings/booking';
import type {
  OnDemandProvider,
  OnDemandProviderDetails,
  OnDemandRide,
} from '../../src/app/backend/on-demand/on-demand';
import type { Place } from '../../src/app/backend/places/place';
import { usePlatform } from '../testing.ts';

describe('rides that somebody drives', () => {
  const { ask, rest, login } = usePlatform();
  const at = (time: string) =>
    ask('PUT', '/platform/clock', { time: `2026-12-22T${time}+01:00`, running: false });
  const session = async () => String((await login()).body['token']);
  const location = ({ name, latitude: lat, longitude: lon }: Place) => ({ name, lat, lon });

  it('finds a bus in its area, holds it for two minutes, and drives when it is booked', async () => {
    await at('12:00:00');
    const token = await session();
    const get = <T>(path: string) =>
      rest<T>('GET', path, undefined, token).then(({ body }) => body);
    const [provider] = await get<OnDemandProvider[]>('ondemand/providers');
    const { name } = provider;
    const { areas, providerId } = await get<OnDemandProviderDetails>(
      `ondemand/${name.toUpperCase()}`,
    );
    expect(areas![0].length).toBeGreaterThan(4);
    const stops = await get<Place[]>(
      `areainformation?latitude=51.6&longitude=10.945&radius=9&placeOrOtherMobilityTypes=ON_DEMAND_SPOT&provider=${name}`,
    );
    const wish = { departure: true, timeInMillis: Date.parse('2026-12-22T12:00:00+01:00') };
    const call = (to: object) =>
      rest<OnDemandRide & { errorMessageKey?: string }>(
        'POST',
        'ondemand/ride/request',
        { providerId, origin: location(stops[0]), destination: to, ...wish, adults: 2 },
        token,
      ).then(({ body }) => body);
    expect((await call({ lat: 51.9, lon: 10.9 })).errorMessageKey).toContain('OUTSIDE');

    const { externalBookingId: id, state } = await call(location(stops.at(-1)!));
    expect(state).toBe('SEARCHING');
    const ride = () => get<OnDemandRide>(`ondemand/ride/${name}/${id}`);
    const book = () => rest('POST', `ondemand/book/${name}/${id}`, {}, token);
    expect((await book()).status).toBe(409);
    await at('12:00:05');
    expect(await ride()).toMatchObject({ state: 'PLANNED', adults: 2 });
    expect([(await book()).status, (await book()).status]).toEqual([200, 200]);
    const bookings = () =>
      get<Booking[]>(`bookings/customer?mode=RECENT_CANCELLED&provider=${name}`);
    expect(await bookings()).toMatchObject([{ bookingNumber: id, status: 'CONFIRMED' }]);
    await at('12:07:30');
    expect((await ride()).state).toBe('ACTIVE');
    expect(await bookings()).toMatchObject([{ status: 'UNLOCKED' }]);
    await at('13:30:00');
    expect((await ride()).state).toBe('USED');
  });

  it('orders one taxi, also when the order is sent again after the bank has agreed', async () => {
    await at('12:00:00');
    const token = await session();
    const order = {
      startLocation: { name: 'Markt', lat: 51.615, lon: 10.945 },
      endLocation: { name: 'Bahnhof', lat: 51.62, lon: 10.95 },
    };
    const send = (more = {}) =>
      rest<Booking>('POST', 'taxi/order', { ...order, ...more }, token).then(({ body }) => body);
    const { id, authorizationPageUrl } = await send();
    const page = new URL(authorizationPageUrl!);
    await ask('GET', `${page.pathname}/passed${page.search}`);
    const again = { bookingId: id, payment3dSecureState: 'SUCCESSFUL' };
    expect([await send(again), await send(again)].map((one) => [one.id, one.status])).toEqual([
      [id, 'CONFIRMED'],
      [id, 'CONFIRMED'],
    ]);
    const status = async () => (await rest('GET', `taxi/status/${id}`, undefined, token)).body;
    expect(await status()).toMatchObject({ status: 'ACCEPTED', minutesToArrival: 8 });
    await at('12:11:00');
    expect(await status()).toMatchObject({ status: 'OCCUPIED' });
    expect((await rest('DELETE', `taxi/${id}`, undefined, token)).status).toBe(409);
  });
});
