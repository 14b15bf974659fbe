import { between, distance, type Point } from './geometry.ts';
import type { Road } from './ground/main-roads.ts';

interface Segment {
  readonly from: Point;
  readonly to: Point;
  /** Where other streets meet it. */
  readonly crossings: Point[];
}

/** A stretch of street between two corners, which are known by their numbers. */
type Stretch = readonly [from: number, to: number];

/** Streets that come this close (metres) meet. */
const MEET = 10;
/** Nobody is led to a street that is further away. */
const FARTHEST = 2_000;

/** How far along a segment, from 0 to 1, its point nearest to another one lies. */
function nearestPart(from: Point, to: Point, [x, y]: Point): number {
  const [dx, dy] = [to[0] - from[0], to[1] - from[1]];
  const part = ((x - from[0]) * dx + (y - from[1]) * dy) / (dx * dx + dy * dy || 1);
  return Math.min(1, Math.max(0, part));
}

function crossing(a: Segment, b: Segment): Point | null {
  const [ax, ay] = [a.to[0] - a.from[0], a.to[1] - a.from[1]];
  const [bx, by] = [b.to[0] - b.from[0], b.to[1] - b.from[1]];
  const [dx, dy] = [b.from[0] - a.from[0], b.from[1] - a.from[1]];
  const turn = ax * by - ay * bx;
  const [onA, onB] = [(dx * by - dy * bx) / turn, (dx * ay - dy * ax) / turn];
  return onA >= 0 && onA <= 1 && onB >= 0 && onB <= 1 ? between(a.from, a.to, onA) : null;
}

function meet(a: Segment, b: Segment): void {
  const point = crossing(a, b);
  if (point) {
    a.crossings.push(point);
    b.crossings.push(point);
    return;
  }
  for (const [one, other] of [
    [a, b],
    [b, a],
  ]) {
    for (const end of [one.from, one.to]) {
      const nearest = between(other.from, other.to, nearestPart(other.from, other.to, end));
      if (distance(nearest, end) < MEET) other.crossings.push(end);
    }
  }
}

function segmentsOf(roads: readonly Road[]): Segment[] {
  const segments = roads
    .filter(({ class: type }) => type !== 'motorway')
    .flatMap(({ line }) =>
      line.slice(1).map((to, n): Segment => ({ from: line[n], to, crossings: [] })),
    );
  // From west to east: only neighbours in this order can meet.
  const west = ({ from, to }: Segment) => Math.min(from[0], to[0]);
  segments.sort((a, b) => west(a) - west(b));
  segments.forEach((segment, n) => {
    const east = Math.max(segment.from[0], segment.to[0]) + MEET;
    const south = Math.min(segment.from[1], segment.to[1]) - MEET;
    const north = Math.max(segment.from[1], segment.to[1]) + MEET;
    for (let k = n + 1; k < segments.length && west(segments[k]) <= east; k++) {
      const { from, to } = segments[k];
      if (Math.max(from[1], to[1]) >= south && Math.min(from[1], to[1]) <= north) {
        meet(segment, segments[k]);
      }
    }
  });
  return segments;
}

/** Finds the shortest way on foot along the streets; null for somebody who is not in the region. */
export function createWalks(roads: readonly Road[]): (from: Point, to: Point) => Point[] | null {
  const corners: Point[] = [];
  const stretchesAt: number[][] = [];
  const numbers = new Map<string, number>();
  const cornerAt = (point: Point): number => {
    const key = `${Math.round(point[0])},${Math.round(point[1])}`;
    if (!numbers.has(key)) {
      numbers.set(key, corners.length);
      corners.push(point);
      stretchesAt.push([]);
    }
    return numbers.get(key)!;
  };

  const stretches = segmentsOf(roads).flatMap(({ from, to, crossings }): Stretch[] => {
    const row = [from, ...crossings, to]
      .sort((a, b) => distance(from, a) - distance(from, b))
      .map(cornerAt);
    return row.slice(1).flatMap((next, n) => (next === row[n] ? [] : [[row[n], next] as const]));
  });
  for (const [from, to] of stretches) {
    stretchesAt[from].push(to);
    stretchesAt[to].push(from);
  }

  function streetAt(point: Point): { at: Point; stretch: Stretch } | null {
    let [found, far]: [{ at: Point; stretch: Stretch } | null, number] = [null, FARTHEST];
    for (const stretch of stretches) {
      const [from, to] = [corners[stretch[0]], corners[stretch[1]]];
      const at = between(from, to, nearestPart(from, to, point));
      const away = distance(at, point);
      if (away < far) [found, far] = [{ at, stretch }, away];
    }
    return found;
  }

  return (from, to) => {
    const [start, end] = [streetAt(from), streetAt(to)];
    if (!start || !end) return null;
    if (start.stretch === end.stretch) return [from, start.at, end.at, to];

    // Corners by their distance in whole metres, the nearest first.
    const waiting: number[][] = [];
    const metres = new Map<number, number>();
    const before = new Map<number, number>();
    const reach = (corner: number, far: number, previous?: number) => {
      if (far >= (metres.get(corner) ?? Infinity)) return;
      metres.set(corner, far);
      if (previous !== undefined) before.set(corner, previous);
      (waiting[Math.floor(far)] ??= []).push(corner);
    };
    for (const corner of start.stretch) reach(corner, distance(start.at, corners[corner]));
    for (let far = 0; far < waiting.length; far++) {
      for (const corner of waiting[far] ?? []) {
        if (Math.floor(metres.get(corner)!) !== far) continue;
        for (const next of stretchesAt[corner]) {
          reach(next, metres.get(corner)! + distance(corners[corner], corners[next]), corner);
        }
      }
      if (end.stretch.every((corner) => (metres.get(corner) ?? Infinity) <= far)) break;
    }

    const left = (corner: number) =>
      (metres.get(corner) ?? Infinity) + distance(corners[corner], end.at);
    const [a, b] = end.stretch;
    const way: Point[] = [end.at, to];
    if (metres.has(a) || metres.has(b)) {
      let corner: number | undefined = left(a) < left(b) ? a : b;
      for (; corner !== undefined; corner = before.get(corner)) way.unshift(corners[corner]);
    }
    return [from, start.at, ...way];
  };
}
