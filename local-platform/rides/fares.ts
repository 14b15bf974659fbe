import { lengthOf, type Point } from '../town/geometry.ts';
import { drivesFrom, wayBetween } from '../world/ways.ts';

const MINUTES_A_KILOMETRE = 2.2;

/** A way by car, or on foot's ways where no road leads. */
export function drive(from: Point, to: Point): { way: readonly Point[]; minutes: number } {
  const roads = drivesFrom(from);
  const way = (roads.metresTo(to) < Infinity && roads.wayTo(to)) || wayBetween(from, to);
  if (!way) return { way: [from, to], minutes: Infinity };
  return { way, minutes: 2 + (lengthOf(way) / 1_000) * MINUTES_A_KILOMETRE };
}

export const taxiPrice = (metres: number) => Math.round((4.5 + (metres / 1_000) * 2.4) * 10) / 10;
