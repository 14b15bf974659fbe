import { SQUARE, STATION, type City } from './city.ts';
import { along, distance, lengthOf, type Point } from './geometry.ts';
import { RAIL_VILLAGES, VILLAGES } from './names.ts';

export type LineKind = 'TRAM' | 'BUS' | 'SUBURBAN' | 'TRAIN';

export interface Stop {
  readonly id: string;
  readonly name: string;
  readonly at: Point;
  readonly lines: Set<string>;
  readonly rail: boolean;
}

export interface Line {
  readonly name: string;
  readonly kind: LineKind;
  /** In the order of the first direction; the way back calls at the same stops. */
  readonly calls: readonly { readonly stop: Stop; readonly metres: number }[];
  readonly path: readonly Point[];
}

export interface Network {
  readonly stops: readonly Stop[];
  readonly lines: readonly Line[];
}

const STEP = 60;
const SHARED_WITHIN = 170;

/** In by one of the nine roads, along a ring, out by another one; numbers as in `city.radials`. */
const TOWN_LINES: readonly [
  name: string,
  kind: LineKind,
  from: number,
  to: number,
  ring: number,
  reach: number,
][] = [
  ['1', 'TRAM', 0, 4, 60, 2_900], // across the market
  ['2', 'TRAM', 2, 6, 430, 3_100],
  ['3', 'TRAM', 1, 5, 430, 2_800],
  ['5', 'TRAM', 8, 3, 430, 3_000],
  ['11', 'BUS', 0, 3, 1_000, 2_500],
  ['12', 'BUS', 7, 4, 1_000, 2_700],
  ['14', 'BUS', 1, 7, 1_000, 2_300],
  ['16', 'BUS', 5, 8, 1_950, 3_000],
  ['17', 'BUS', 2, 4, 1_950, 3_000],
];

export function createNetwork(city: City): Network {
  const stops: Stop[] = [];
  const taken = new Set<string>();
  const { spot, radials } = city;

  const radial = (n: number, from: number, to: number): Point[] => {
    const steps = Math.max(1, Math.round(Math.abs(to - from) / STEP));
    return Array.from({ length: steps + 1 }, (_, k) =>
      spot(radials[n], from + ((to - from) * k) / steps),
    );
  };
  const ring = (from: number, to: number, radius: number): Point[] => {
    const turn = 2 * Math.PI;
    const way = ((((radials[to] - radials[from]) % turn) + turn + Math.PI) % turn) - Math.PI;
    const steps = Math.max(1, Math.round((Math.abs(way) * radius) / STEP));
    return Array.from({ length: steps + 1 }, (_, k) =>
      spot(radials[from] + (way * k) / steps, radius),
    );
  };

  const streets = city.roads.filter(
    ({ class: type, name }) => name && !['path', 'rail'].includes(type) && !/ring$/i.test(name),
  );
  function nameFor(at: Point): string {
    let [nearest, far] = [`Haltestelle ${stops.length + 1}`, Infinity];
    for (const { name, line } of streets) {
      const away = Math.min(...line.map((point) => distance(point, at)));
      if (away < far && !taken.has(name)) [nearest, far] = [name, away];
    }
    return nearest;
  }

  /** Lines are known by the part of town where they end; a second one there by its street too. */
  function nameOfEnd(at: Point): string {
    const suburbs = city.districts.filter(({ rank }) => rank === 3);
    const [{ name }] = suburbs.sort((a, b) => distance(a.at, at) - distance(b.at, at));
    if (!taken.has(name)) return name;
    const street = nameFor(at);
    taken.add(street);
    return `${name}, ${street}`;
  }

  function stopAt(at: Point, rail: boolean, name?: string): Stop {
    const shared = stops.find(
      (stop) =>
        stop.rail === rail &&
        distance(stop.at, at) < SHARED_WITHIN &&
        (!name || stop.name === name),
    );
    if (shared) return shared;
    const own = name ?? (distance(at, STATION) < 260 ? 'Hauptbahnhof' : nameFor(at));
    const stop = {
      id: String(1_000 + stops.length),
      name: own,
      at,
      lines: new Set<string>(),
      rail,
    };
    taken.add(own);
    stops.push(stop);
    return stop;
  }

  /** Where a way passes the station, if it does: no line drives past it without a stop. */
  function stationOn(path: readonly Point[], length: number): number | null {
    for (let metres = 0; metres <= length; metres += 20) {
      if (distance(along(path, metres).point, stops[0].at) < SHARED_WITHIN) return metres;
    }
    return null;
  }

  function line(
    name: string,
    kind: LineKind,
    path: Point[],
    spacing: number,
    firstStop?: string,
  ): Line {
    const length = lengthOf(path);
    const count = Math.max(1, Math.round(length / spacing));
    const atStation = stationOn(path, length);
    const places = Array.from({ length: count + 1 }, (_, n) => (length * n) / count).map(
      (metres) =>
        atStation !== null && Math.abs(metres - atStation) < spacing / 2 ? atStation : metres,
    );
    const calls: { stop: Stop; metres: number }[] = [];
    for (const [n, metres] of places.entries()) {
      const stop = stopAt(along(path, metres).point, false, n === 0 ? firstStop : undefined);
      if (calls.some((call) => call.stop === stop)) continue;
      stop.lines.add(name);
      calls.push({ stop, metres });
    }
    return { name, kind, calls, path };
  }

  // The station first: its stop in front is the town's best known one.
  stopAt([STATION[0], STATION[1] - 60], false, 'Hauptbahnhof');
  stopAt([SQUARE.at[0], SQUARE.at[1] + SQUARE.radius], false, 'Marktplatz');
  // Then the ends, so that lines which pass there stop under the same name.
  for (const [, , from, to, , reach] of TOWN_LINES) {
    for (const end of [from, to]) {
      const at = spot(radials[end], reach);
      if (!stops.some((stop) => distance(stop.at, at) < SHARED_WITHIN)) {
        stopAt(at, false, nameOfEnd(at));
      }
    }
  }
  const lines = TOWN_LINES.map(([name, kind, from, to, radius, reach]) =>
    line(
      name,
      kind,
      [
        ...radial(from, reach, radius),
        ...ring(from, to, radius).slice(1),
        ...radial(to, radius, reach).slice(1),
      ],
      kind === 'TRAM' ? 430 : 520,
    ),
  );
  const roads = city.roads.filter(({ class: type }) => type === 'radial');
  VILLAGES.forEach((village, n) => {
    const inwards = roads[n].line.filter((point) => distance([0, 0], point) > 1_250).toReversed();
    const toStation =
      n === 2 ? [spot(radials[2], 1_180)] : [...ring(n, 2, 1_000), ...radial(2, 1_000, 1_180)];
    lines.push(line(String(31 + n), 'BUS', [...inwards, ...toStation], 900, village));
  });

  const track = city.roads.find(({ class: type }) => type === 'rail')!.line;
  const railway = (name: string, kind: LineKind, halts: readonly [name: string, x: number][]) => {
    const [from, to] = [halts[0][1], halts.at(-1)![1]];
    const path = track.filter(([x]) => x >= from && x <= to);
    const length = lengthOf(path);
    const calls = halts.map(([halt, x]) => {
      const metres = (length * (x - from)) / (to - from);
      const stop = stopAt(x === STATION[0] ? STATION : along(path, metres).point, true, halt);
      stop.lines.add(name);
      return { stop, metres };
    });
    lines.push({ name, kind, calls, path });
  };
  const [west, east] = RAIL_VILLAGES.map(({ name, x }): [string, number] => [name, x]);
  const station: [string, number] = ['Hauptbahnhof', STATION[0]];
  railway('S1', 'SUBURBAN', [west, ['Morlen West', -2_300], station, ['Morlen Ost', 2_500], east]);
  railway('RE 5', 'TRAIN', [west, station, east]);
  return { stops, lines };
}
