import { AppConfig } from '../../core/config/app-config';

interface Point {
  readonly latitude: number;
  readonly longitude: number;
}

/** Pixels between two markers that can still be told apart: pins, and dots from afar. */
const ROOM = 50;
const ROOM_FOR_DOTS = 14;
/** Pixels that a pin keeps clear of other pins: the town between them stays a map. */
const ROOM_AROUND_PINS = 80;
/** Pixels that a dot keeps clear of other dots where there are too many. */
export const ROOM_AROUND_DOTS = 24;

const AROUND = [-1, 0, 1].flatMap((right) => [-1, 0, 1].map((down) => [right, down] as const));

/**
 * Gathers what is of one kind and would lie on top of each other at this zoom. Each group stands where its first member
 * does, so a marker always points at something; the same points in the same order give the same groups.
 */
export function clusters<T extends Point>(
  points: readonly T[],
  zoom: number,
  kindOf: (point: T) => string = () => '',
  room = zoom < AppConfig.MAP_ZOOM_THRESHOLD ? ROOM_FOR_DOTS : ROOM,
): T[][] {
  const fields = new Map<string, { x: number; y: number; members: T[] }[]>();
  const groups: T[][] = [];
  for (const point of points) {
    const [x, y] = project(point, (512 * 2 ** zoom) / room);
    const kind = kindOf(point);
    const field = (right = 0, down = 0) =>
      `${kind} ${Math.floor(x) + right} ${Math.floor(y) + down}`;
    const near = AROUND.flatMap((step) => fields.get(field(...step)) ?? []);
    const group = near.find((one) => Math.hypot(one.x - x, one.y - y) < 1);
    if (group) {
      group.members.push(point);
      continue;
    }
    const members = [point];
    groups.push(members);
    fields.set(field(), [...(fields.get(field()) ?? []), { x, y, members }]);
  }
  return groups;
}

/** The points that can stand out: none is near another, and the earlier ones win. */
export const standingOut = <T extends Point>(
  points: readonly T[],
  zoom: number,
  room = ROOM_AROUND_PINS,
): Set<T> => new Set(clusters(points, zoom, undefined, room).map(([first]) => first));

/** From which zoom on the points are no longer one group; `highest` if they never part. */
export function partingZoom(points: readonly Point[], from: number, highest: number): number {
  let zoom = from;
  while (zoom < highest && clusters(points, zoom).length === 1) zoom++;
  return zoom;
}

/** On the flat world of the map, so many units wide. */
function project({ latitude, longitude }: Point, world: number): [x: number, y: number] {
  const sine = Math.sin((latitude * Math.PI) / 180);
  return [(longitude / 360) * world, -(Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) * world];
}
