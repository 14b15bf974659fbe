import { gunzipSync } from 'node:zlib';

import { distance, lengthOf, type Point } from './geometry.ts';
import { CENTRE, courseOf, createTown, departures, morlen } from './index.ts';
import { createWalks } from './walking.ts';

describe('the town of Morlen', () => {
  const town = morlen();
  const station = town.stops.find(({ name, rail }) => name === 'Hauptbahnhof' && !rail)!;

  it('is the same one at every start', () => {
    const again = createTown();
    expect(again.addresses.at(-1)).toEqual(town.addresses.at(-1));
    expect(again.stops.map(({ name }) => name)).toEqual(town.stops.map(({ name }) => name));
    expect(new Set(town.stops.filter(({ rail }) => !rail).map(({ name }) => name)).size).toBe(
      town.stops.filter(({ rail }) => !rail).length,
    );
  });

  it('has a tile for the centre, small enough for a phone, and none far away', () => {
    const tiles = 2 ** 14;
    const latitude = (CENTRE.lat * Math.PI) / 180;
    const x = Math.floor(((CENTRE.lng + 180) / 360) * tiles);
    const y = Math.floor(((1 - Math.asinh(Math.tan(latitude)) / Math.PI) / 2) * tiles);
    const tile = town.tile(14, x, y)!;
    expect(tile.length).toBeLessThan(60_000);
    expect(gunzipSync(tile).includes('building')).toBe(true);
    expect(town.tile(14, 0, 0)).toBeNull();
  });

  it('has streets that lead from the market to every door and stop', () => {
    const walk = createWalks(town.roads);
    const market: Point = [80, 0];
    for (const { at, name, rail } of town.stops) {
      const [kerb, stop] = walk(market, at)!.slice(-2);
      if (!rail) expect(distance(kerb, stop), name).toBeLessThan(20);
    }
    for (let n = 0; n < town.addresses.length; n += 150) {
      const { at, street, number, city } = town.addresses[n];
      const straight = distance(market, at);
      if (straight < 200) continue;
      const way = walk(market, at)!;
      // Straight across fields and river, or half around the town: a street is cut off.
      expect(way.length, `${street} ${number}, ${city}`).toBeGreaterThan(4);
      expect(lengthOf(way) / straight, `${street} ${number}, ${city}`).toBeLessThan(2);
    }
  });

  it('runs through midnight, rests at night and starts again in the morning', () => {
    const leaving = departures(town, station, new Date(2026, 11, 22, 23, 55), 12);
    const times = leaving.map(({ planned, expected }) => (expected ?? planned).getTime());
    expect(times).toEqual([...times].sort((a, b) => a - b));
    const gap = Math.max(...times.slice(1).map((time, n) => time - times[n])) / 3_600_000;
    expect(gap).toBeGreaterThan(3);
    expect(leaving.at(-1)!.planned.getDate()).toBe(23);
  });

  it('tells the same of a trip at the stop and along its course', () => {
    const now = new Date(2026, 11, 22, 17, 3);
    for (const leaving of departures(town, station, now, 30)) {
      const { calls } = courseOf(town, leaving.tripId, now)!;
      const { planned, expected } = calls.find(({ stop }) => stop === station)!;
      expect([planned, expected]).toEqual([leaving.planned, leaving.expected]);
    }
    expect(courseOf(town, 'nonsense', now)).toBeNull();
  });

  it('keeps a vehicle where it stands until somebody rides it', () => {
    const at = (minute: number) => town.freeFloating(new Date(2026, 11, 22, 10, minute));
    const [now, soon] = [at(0), at(5)];
    const moved = now.filter((vehicle, n) => distance(vehicle.at, soon[n].at) > 0);
    expect(now).toHaveLength(5_000);
    expect(moved.length).toBeLessThan(150);
  });
});
