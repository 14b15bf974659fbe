/** Metres east and north of the town's centre. */
export type Point = readonly [x: number, y: number];
export type Polygon = readonly Point[];

export const distance = ([ax, ay]: Point, [bx, by]: Point) => Math.hypot(bx - ax, by - ay);

export const between = ([ax, ay]: Point, [bx, by]: Point, part: number): Point => [
  ax + (bx - ax) * part,
  ay + (by - ay) * part,
];

export function area(polygon: Polygon): number {
  return polygon.reduce((sum, [x, y], index) => {
    const [nextX, nextY] = polygon[(index + 1) % polygon.length];
    return sum + (x * nextY - nextX * y) / 2;
  }, 0);
}

export function centroid(polygon: Polygon): Point {
  const whole = area(polygon) * 6 || 1;
  let [x, y] = [0, 0];
  polygon.forEach(([ax, ay], index) => {
    const [bx, by] = polygon[(index + 1) % polygon.length];
    const cross = ax * by - bx * ay;
    x += (ax + bx) * cross;
    y += (ay + by) * cross;
  });
  return [x / whole, y / whole];
}

export function inside(polygon: Polygon, [x, y]: Point): boolean {
  let within = false;
  polygon.forEach(([ax, ay], index) => {
    const [bx, by] = polygon[(index + 1) % polygon.length];
    if (ay > y !== by > y && x < ax + ((y - ay) / (by - ay)) * (bx - ax)) within = !within;
  });
  return within;
}

/** What of a polygon lies to the left of the line through `at` in the given direction. */
export function leftOf(polygon: Polygon, at: Point, [dx, dy]: Point): Point[] {
  const side = ([x, y]: Point) => dx * (y - at[1]) - dy * (x - at[0]);
  const kept: Point[] = [];
  polygon.forEach((point, index) => {
    const next = polygon[(index + 1) % polygon.length];
    const [here, there] = [side(point), side(next)];
    if (here >= 0) kept.push(point);
    if (here >= 0 !== there >= 0) kept.push(between(point, next, here / (here - there)));
  });
  return kept;
}

/** The polygon without a margin along its edges. Good enough for shapes that hardly turn inwards. */
export function inset(polygon: Polygon, margin: number): Point[] {
  return polygon.reduce<Point[]>(
    (left, from, index) => {
      const to = polygon[(index + 1) % polygon.length];
      const length = distance(from, to);
      if (length < 0.5 || left.length < 3) return left;
      const direction: Point = [(to[0] - from[0]) / length, (to[1] - from[1]) / length];
      const at: Point = [from[0] - direction[1] * margin, from[1] + direction[0] * margin];
      return leftOf(left, at, direction);
    },
    [...polygon],
  );
}

/** The direction in which a polygon is longest, as an angle. */
export function longestAxis(polygon: Polygon): number {
  const [cx, cy] = centroid(polygon);
  let [xx, yy, xy] = [0, 0, 0];
  polygon.forEach(([x, y], index) => {
    // Weighted by the edges' lengths: many points on an arc must not count for more.
    const next = polygon[(index + 1) % polygon.length];
    const weight = distance([x, y], next);
    const [mx, my] = [(x + next[0]) / 2 - cx, (y + next[1]) / 2 - cy];
    xx += weight * mx * mx;
    yy += weight * my * my;
    xy += weight * mx * my;
  });
  return Math.atan2(2 * xy, xx - yy) / 2;
}

export const lengthOf = (line: readonly Point[]) =>
  line.slice(1).reduce((sum, point, index) => sum + distance(line[index], point), 0);

/** The point after `metres` along a line, and the direction there. */
export function along(line: readonly Point[], metres: number): { point: Point; angle: number } {
  let left = metres;
  for (let index = 1; index < line.length; index++) {
    const [from, to] = [line[index - 1], line[index]];
    const length = distance(from, to);
    if (left <= length || index === line.length - 1) {
      const point = between(from, to, length ? Math.min(left / length, 1) : 0);
      return { point, angle: Math.atan2(to[1] - from[1], to[0] - from[0]) };
    }
    left -= length;
  }
  return { point: line[0], angle: 0 };
}

/** The same numbers for the same seed, for ever. */
export function random(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}
