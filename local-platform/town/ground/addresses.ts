import { distance, nearestOn, type Point } from '../geometry.ts';
import type { House } from './houses.ts';
import type { Road } from './main-roads.ts';
import { DISTRICTS } from './plan.ts';

export interface Address {
  readonly street: string;
  readonly number: string;
  readonly postcode: string;
  /** The town or one of the villages. */
  readonly city: string;
  /** The part of the town; a village has none. */
  readonly district: string | null;
  readonly at: Point;
}

const HOME: Point = [0, 0];

/** Odd numbers on the left, even ones on the right, beginning at the end nearer to the market. */
export function createAddresses(houses: readonly House[], villages: readonly string[]): Address[] {
  const streets = new Map<string, { place: string; roads: Map<Road, House[]> }>();
  for (const house of houses) {
    const { street, place } = house;
    if (!street?.name) continue;
    const key = `${place}/${street.name}`;
    let found = streets.get(key);
    if (!found) streets.set(key, (found = { place, roads: new Map() }));
    const neighbours = found.roads.get(street);
    if (neighbours) neighbours.push(house);
    else found.roads.set(street, [house]);
  }
  return [...streets.values()].flatMap(({ place, roads }) => {
    // A long street may be drawn in several pieces: the numbers go on.
    let first = 0;
    return [...roads].flatMap(([{ name, line }, neighbours]) => {
      const away = distance(line[0], HOME) > distance(line.at(-1)!, HOME);
      const way = away ? line.toReversed() : line;
      const doors = neighbours
        .map(({ door }) => ({ door, ...sideOf(way, door) }))
        .sort((a, b) => a.metres - b.metres);
      const postcode = postcodeOf(doors[0].door, place, villages);
      const last = [first - 1, first];
      const addresses = doors.map(({ door, left }, n): Address => {
        const side = left ? 0 : 1;
        // Where a plot was parted later, its second house took a letter.
        const lettered = n % 31 === 17 && last[side] > 0;
        if (!lettered) last[side] += 2;
        return {
          street: name,
          number: `${last[side]}${lettered ? 'a' : ''}`,
          postcode,
          city: place,
          district: place === 'Morlen' ? districtAt(door) : null,
          at: door,
        };
      });
      first = Math.ceil(Math.max(...last) / 2) * 2;
      return addresses;
    });
  });
}

function sideOf(line: readonly Point[], door: Point): { metres: number; left: boolean } {
  const { metres } = nearestOn(line, door);
  let passed = 0;
  for (let n = 1; n < line.length; n++) {
    const [from, to] = [line[n - 1], line[n]];
    passed += distance(from, to);
    if (passed < metres - 0.01 && n < line.length - 1) continue;
    const cross = (to[0] - from[0]) * (door[1] - from[1]) - (to[1] - from[1]) * (door[0] - from[0]);
    return { metres, left: cross > 0 };
  }
  return { metres, left: true };
}

export const districtAt = (at: Point): string =>
  DISTRICTS.reduce((best, one) => (distance(one.at, at) < distance(best.at, at) ? one : best)).name;

/** 37901 to 37905 in the town by quarters of the compass, one for each village after that. */
function postcodeOf(at: Point, place: string, villages: readonly string[]): string {
  if (place !== 'Morlen') return String(37_910 + villages.indexOf(place));
  if (distance(at, HOME) < 900) return '37901';
  return String(37_902 + (at[1] > 0 ? 0 : 2) + (at[0] > 0 ? 0 : 1));
}
