import { lengthOf, type Point } from '../town/geometry.ts';
import { drivesFrom, wayBetween } from '../world/ways.ts';

/** Minutes a kilometre in the town, and behind it. */
const [SLOW, FAST] = [2.2, 1.1];
const TOWN = 5;

/** A way by car, or on foot's ways where no road leads. */
export function drive(from: Point, to: Point): { way: readonly Point[]; minutes: number } {
  const roads = drivesFrom(from);
  const way = (roads.metresTo(to) < Infinity && roads.wayTo(to)) || wayBetween(from, to);
  if (!way) return { way: [from, to], minutes: Infinity };
  const kilometres = lengthOf(way) / 1_000;
  const lasts = Math.min(kilometres, TOWN) * SLOW + Math.max(0, kilometres - TOWN) * FAST;
  return { way, minutes: 2 + lasts };
}

export const taxiPrice = (metres: number) => Math.round((4.5 + (metres / 1_000) * 2.4) * 10) / 10;
