import type { Journey } from '../../src/app/backend/journeys/journey';
import { usePlatform } from '../testing.ts';

const MINUTE = 60_000;
/** From the southern edge of the town to the north. */
const WAY = 'startLocationPosition=51.595,10.95&endLocationPosition=51.633,10.935';

describe('journeys', () => {
  const { ask, rest } = usePlatform();
  const search = async (query: string, way = WAY) =>
    (await rest<{ journeys: Journey[] }>('GET', `journeys?${way}&${query}`)).body.journeys;

  beforeEach(() =>
    ask('PUT', '/platform/clock', { time: new Date('2026-12-22T12:00:00'), running: false }),
  );

  it('lead from door to door, each leg after the one before', async () => {
    const time = Date.parse('2026-12-22T12:00:00');
    const found = await search(
      'departureLocalDateTime=2026-12-22T12:00:00&modaltypes=PUBLIC_TRANSPORT',
    );
    expect(found.length).toBeGreaterThan(3);
    expect(new Set(found.map(({ uuid }) => uuid)).size).toBe(found.length);
    for (const { departureTime, arrivalTime, segments, price } of found) {
      expect(departureTime).toBeGreaterThanOrEqual(time);
      expect(arrivalTime! - departureTime!).toBeLessThan(90 * MINUTE);
      expect(price!.price).toBeGreaterThan(1);
      let last = 0;
      for (const { startPrediction: start, endPrediction: end, routeGeometry } of segments!) {
        const leaves = start!.estimatedDepartureTime ?? start!.scheduledDepartureTime!;
        expect(leaves).toBeGreaterThanOrEqual(last);
        last = end!.estimatedArrivalTime ?? end!.scheduledArrivalTime!;
        expect(last).toBeGreaterThan(leaves);
        expect(routeGeometry!.length).toBeGreaterThan(1);
      }
    }
  });

  it('arrive in time, and keep to the means that were asked for', async () => {
    const until = Date.parse('2026-12-22T14:00:00');
    const found = await search('arrivalLocalDateTime=2026-12-22T14:00:00&modaltypes=BUS');
    expect(found.length).toBeGreaterThan(0);
    for (const { arrivalTime, modalTypes } of found) {
      expect(arrivalTime).toBeLessThanOrEqual(until);
      expect(modalTypes!.filter((type) => !['BUS', 'INDIVIDUAL'].includes(type))).toEqual([]);
    }
    const noon = 'departureLocalDateTime=2026-12-22T12:00:00';
    expect((await search(`${noon}&modaltypes=BIKE_SHARING`))[0].modalTypes).toContain(
      'BIKE_SHARING',
    );
    expect(await search(`${noon}&modaltypes=`)).toEqual([]);
    expect((await rest('GET', `journeys?${WAY}`)).status).toBe(400);
  });
});
