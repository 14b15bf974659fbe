import {
  along,
  area,
  between,
  centroid,
  distance,
  inset,
  inside,
  leftOf,
  lengthOf,
  longestAxis,
  random,
  type Point,
  type Polygon,
} from './geometry.ts';
import {
  landmarkNames,
  RAIL_VILLAGES,
  roadTo,
  streetNames,
  VILLAGES,
  type Landmark,
} from './names.ts';

export type RoadClass = 'ring' | 'radial' | 'street' | 'lane' | 'path' | 'rail';
export interface Road {
  readonly name: string;
  readonly class: RoadClass;
  readonly line: readonly Point[];
  /** The village it lies in, the town otherwise. */
  readonly place: string;
}

export type LandUse = Landmark | 'wood' | 'town' | 'square';
export interface Land {
  readonly use: LandUse;
  readonly shape: Polygon;
  readonly name?: string;
}

export interface City {
  readonly roads: readonly Road[];
  readonly land: readonly Land[];
  readonly buildings: readonly Polygon[];
  readonly river: Polygon;
  readonly banks: Polygon;
  readonly districts: readonly {
    readonly name: string;
    readonly at: Point;
    readonly rank: number;
  }[];
  /** The way out of town at an angle between two of the nine roads. */
  readonly spot: (angle: number, radius: number) => Point;
  readonly radials: readonly number[];
}

// Rings of the town, the nine roads out of it, and how finely each zone is parted (square metres).
const RINGS = [430, 1000, 1950, 3300];
const RING_NAMES = ['Altstadtring', 'Innerer Ring', 'Äußerer Ring', 'Umgehungsstraße'];
const RADIALS = [0.12, 0.8, 1.42, 2.2, 2.85, 3.52, 4.3, 4.95, 5.66];
const BLOCKS = [5_200, 8_500, 11_000, 15_000];
const EDGE = 9_500;
const RIVER_WIDTH = 92;
/** How far from the river's middle the streets along it run. */
const QUAY = 104;
const VILLAGE_RADIUS = 420;

/** Far enough for the widest view: river and railway must not end in it. */
const EAST_WEST = [
  ...Array.from({ length: 78 }, (_, n) => -90_000 + n * 1_000),
  ...Array.from({ length: 241 }, (_, n) => -12_000 + n * 100),
  ...Array.from({ length: 78 }, (_, n) => 13_000 + n * 1_000),
];

const riverAt = (x: number) =>
  -640 + 130 * Math.sin(x / 1_050 + 0.6) + 420 * Math.sin(x / 4_100 + 0.15);
const railAt = (x: number) => 1_230 + 160 * Math.sin(x / 3_600);
export const STATION: Point = [140, railAt(140)];

/** How far from the railway the streets along it run; the station needs more room. */
const railSideAt = (x: number) => 26 + 34 * Math.exp(-(((x - STATION[0]) / 420) ** 4));

export const SQUARE = { at: [-20, 15] as Point, radius: 44 };

/** How far a point is from what no street enters: the river, the railway and the market square. */
const roomAt = ([x, y]: Point) =>
  Math.min(
    Math.abs(y - riverAt(x)) - QUAY,
    Math.abs(y - railAt(x)) - railSideAt(x),
    distance([x, y], SQUARE.at) - SQUARE.radius,
  );

/** A town grows neither round nor straight: rings are bent, and so are the roads out of it. */
function spot(angle: number, radius: number): Point {
  const bent = angle + 0.14 * Math.sin(2 * angle + 1) * (radius / 3_300);
  const warped = radius * (1 + 0.12 * Math.sin(2 * angle) + 0.06 * Math.sin(3 * angle));
  return [warped * Math.cos(bent), warped * Math.sin(bent)];
}

const arc = (from: number, to: number, radius: number): Point[] => {
  const steps = Math.max(2, Math.ceil(Math.abs(to - from) / 0.09));
  return Array.from({ length: steps + 1 }, (_, n) =>
    spot(from + ((to - from) * n) / steps, radius),
  );
};

const ribbon = (at: (x: number) => number, width: number): Point[] => [
  ...EAST_WEST.map((x): Point => [x, at(x) - width / 2]),
  ...EAST_WEST.toReversed().map((x): Point => [x, at(x) + width / 2]),
];

/** The part of a line that lies in a shape. */
function within(shape: Polygon, line: readonly Point[]): Point[] {
  const first = line.findIndex((point) => inside(shape, point));
  const last = line.findLastIndex((point) => inside(shape, point));
  const edge = (inner: Point, outer: Point): Point => {
    let [a, b] = [inner, outer];
    for (let n = 0; n < 8; n++) {
      const middle = between(a, b, 0.5);
      if (inside(shape, middle)) a = middle;
      else b = middle;
    }
    return b;
  };
  return [
    edge(line[first], line[first - 1]),
    ...line.slice(first, last + 1),
    edge(line[last], line[last + 1]),
  ];
}

export function createCity(): City {
  const next = random(20_251);
  const roads: Road[] = [];
  const land: Land[] = [];
  const buildings: Polygon[] = [];
  const townName = streetNames(next);
  const oldTownName = streetNames(next, true);
  const landmark = landmarkNames();
  const suburbs: Point[] = [];

  /** Streets end at those along the river and the railway; only the main roads cross. */
  function addStreet(name: string, type: RoadClass, from: Point, to: Point, place: string): void {
    const steps = Math.max(1, Math.ceil(distance(from, to) / 10));
    const points = Array.from({ length: steps + 1 }, (_, n) => between(from, to, n / steps));
    let start: Point | null = null;
    points.forEach((point, n) => {
      const room = roomAt(point);
      const before = n ? roomAt(points[n - 1]) : room;
      const edge = () => between(points[n - 1], point, before / (before - room));
      if (room >= 0) start ??= before < 0 ? edge() : point;
      const end = room < 0 ? start && edge() : n === steps ? point : null;
      if (!start || !end) return;
      if (distance(start, end) > 25) roads.push({ name, class: type, line: [start, end], place });
      start = null;
    });
  }

  function build(block: Polygon, old: boolean, dense: boolean): void {
    const plot = inset(block, old ? 4.5 : 7);
    if (plot.length < 3 || area(plot) < 150) return;
    const keep = (house: Polygon) => {
      if (house.length < 3 || area(house) < 30) return;
      if (roomAt(centroid(house)) > 15) buildings.push(house);
    };
    plot.forEach((from, index) => {
      const to = plot[(index + 1) % plot.length];
      const length = distance(from, to);
      const [dx, dy] = [(to[0] - from[0]) / length, (to[1] - from[1]) / length];
      for (let at = dense ? 0 : 5; at < length - 7;) {
        const width = dense ? 14 + next() * 31 : 9 + next() * 4;
        const depth = dense ? 10 + next() * 5 : 8 + next() * 4;
        const back = dense ? 0 : 2 + next() * 3;
        const corner = (along: number, deep: number): Point => [
          from[0] + dx * along - dy * deep,
          from[1] + dy * along + dx * deep,
        ];
        const stretch = Math.min(width, length - at);
        const house = [
          corner(at, back),
          corner(at + stretch, back),
          corner(at + stretch, back + depth),
          corner(at, back + depth),
        ];
        if (next() > 0.07) {
          keep(
            plot.reduce<Point[]>((shape, a, n) => {
              const b = plot[(n + 1) % plot.length];
              return shape.length < 3 ? shape : leftOf(shape, a, [b[0] - a[0], b[1] - a[1]]);
            }, house),
          );
        }
        at += dense ? stretch : 19 + next() * 8;
      }
    });
  }

  function special(cell: Polygon, old: boolean): boolean {
    const size = area(cell);
    // Between old walls there is only room for a garden.
    if (size < (old ? 12_000 : 26_000) || size > (old ? 20_000 : 90_000)) return false;
    if (next() > 0.13) return false;
    const middle = centroid(cell);
    if (cell.some((corner) => roomAt(corner) < 0) || roomAt(middle) < 60) return false;
    const uses: [Landmark, number][] = [
      ['park', 0.5],
      ['school', 0.68],
      ['cemetery', 0.78],
      ['allotments', 0.93],
      ['hospital', 1],
    ];
    const chosen = old ? 0 : next();
    const { use, name } = landmark(uses.find(([, upTo]) => chosen < upTo)![0], middle);
    const shape = inset(cell, 6);
    land.push({ use, shape, name });
    if (use === 'school' || use === 'hospital') build(inset(cell, 22), false, true);
    else {
      // Paths from the corners to somewhere in the middle
      const hub: Point = [middle[0] + next() * 20 - 10, middle[1] + next() * 20 - 10];
      cell
        .filter((_, n) => n % Math.ceil(cell.length / 4) === 0)
        .forEach((corner) => {
          roads.push({ name: '', class: 'path', line: [corner, hub], place: 'Morlen' });
        });
    }
    return true;
  }

  /** Halves a cell by a street until a block is left. */
  function part(cell: Polygon, zone: number, depth: number, place = 'Morlen'): void {
    const size = area(cell);
    if (size < 400) return;
    const old = zone === 0;
    if (place === 'Morlen' && special(cell, old)) return;
    if (size < BLOCKS[zone]) {
      build(cell, old, zone < 3 && place === 'Morlen');
      return;
    }
    const middle = centroid(cell);
    const jitter = (old ? 0.2 : 0.06) * (next() * 2 - 1);
    const angle = longestAxis(cell) + Math.PI / 2 + jitter;
    const direction: Point = [Math.cos(angle), Math.sin(angle)];
    const halves = [
      leftOf(cell, middle, direction),
      leftOf(cell, middle, [-direction[0], -direction[1]]),
    ];
    if (halves.some((half) => half.length < 3 || area(half) < size / 6)) return;
    const onCut = halves[0].filter(
      ([x, y]) => Math.abs(direction[0] * (y - middle[1]) - direction[1] * (x - middle[0])) < 0.01,
    );
    if (onCut.length >= 2) {
      const name = old ? oldTownName() : townName();
      addStreet(name, depth < 3 && !old ? 'street' : 'lane', onCut[0], onCut.at(-1)!, place);
    }
    halves.forEach((half) => part(half, zone, depth + 1, place));
  }

  // Main roads first: whatever lies on them is drawn over them.
  RINGS.forEach((radius, ring) =>
    RADIALS.forEach((from, n) => {
      const to = RADIALS[n + 1] ?? RADIALS[0] + 2 * Math.PI;
      roads.push({
        name: RING_NAMES[ring],
        class: 'ring',
        line: arc(from, to, radius),
        place: 'Morlen',
      });
    }),
  );
  RADIALS.forEach((angle, n) => {
    const radii = [430, 700, 1000, 1500, 1950, 2600, 3300, 4200, 5200, villageRadius(n)];
    const line = radii.map((radius) => spot(angle, radius));
    roads.push({ name: roadTo(VILLAGES[n]), class: 'radial', line, place: 'Morlen' });
  });

  const alongside = (name: string, shape: Polygon, place: string, at: (x: number) => number) => {
    const line = within(
      shape,
      EAST_WEST.map((x): Point => [x, at(x)]),
    );
    roads.push({ name, class: 'street', line, place });
  };
  const alongRailway = (shape: Polygon, place: string) => {
    alongside('Am Bahndamm', shape, place, (x) => railAt(x) + railSideAt(x));
    alongside('Bahnhofstraße', shape, place, (x) => railAt(x) - railSideAt(x));
  };
  const town = arc(0, 2 * Math.PI, RINGS[3]).slice(1);
  alongside('Nordufer', town, 'Morlen', (x) => riverAt(x) + QUAY);
  alongside('Südufer', town, 'Morlen', (x) => riverAt(x) - QUAY);
  alongRailway(town, 'Morlen');

  // The town, sector by sector
  land.push({ use: 'town', shape: arc(0, 2 * Math.PI, RINGS[2]) });
  part(arc(0, 2 * Math.PI, RINGS[0]).slice(0, -1), 0, 0);
  const square = Array.from({ length: 12 }, (_, n): Point => {
    const angle = (n * Math.PI) / 6;
    const [x, y] = SQUARE.at;
    return [x + SQUARE.radius * Math.cos(angle), y + SQUARE.radius * Math.sin(angle)];
  });
  land.push({ use: 'square', shape: square, name: 'Marktplatz' });
  roads.push({ name: '', class: 'lane', line: [...square, square[0]], place: 'Morlen' });

  // A town's edge is ragged: some of the outer parts are still country.
  const builtUp = (part: number) => part % 5 < 3;
  RADIALS.forEach((from, n) => {
    const to = RADIALS[n + 1] ?? RADIALS[0] + 2 * Math.PI;
    if (builtUp(2 * n) || builtUp(2 * n + 1)) {
      const [inner, outer] = [RINGS[2], RINGS[3]].map((radius) => spot((from + to) / 2, radius));
      addStreet(townName(), 'street', inner, outer, 'Morlen');
    }
    for (let zone = 1; zone < RINGS.length; zone++) {
      const halves = zone === 3 ? [from, (from + to) / 2, to] : [from, to];
      halves.slice(1).forEach((end, half) => {
        const sector = [
          ...arc(halves[half], end, RINGS[zone]),
          ...arc(end, halves[half], RINGS[zone - 1]),
        ];
        if (zone === 3 && !builtUp(2 * n + half)) return country(sector);
        if (zone === 3) {
          land.push({ use: 'town', shape: sector });
          suburbs.push(spot((halves[half] + end) / 2, 2_600));
        }
        part(sector, zone, 0);
      });
    }
    for (const [inner, outer] of [
      [RINGS[3], 5_600],
      [5_600, EDGE],
    ]) {
      country([...arc(from, to, outer), ...arc(to, from, inner)]);
    }
  });

  function country(cell: Polygon): void {
    const middle = centroid(cell);
    if (area(cell) > 420_000) {
      const angle = longestAxis(cell) + Math.PI / 2 + 0.2 * (next() - 0.5);
      const direction: Point = [Math.cos(angle), Math.sin(angle)];
      country(leftOf(cell, middle, direction));
      country(leftOf(cell, middle, [-direction[0], -direction[1]]));
      return;
    }
    if (cell.length < 3) return;
    const [x, y] = middle;
    const smooth = Math.sin(x / 1_700 + 1) + Math.sin(y / 1_400) + Math.sin((x + y) / 2_300);
    if (smooth > 0.7 && Math.hypot(x, y) < EDGE - 900) land.push({ use: 'wood', shape: cell });
  }

  function village(name: string, centre: Point, n: number): void {
    const radius = VILLAGE_RADIUS * (0.75 + 0.4 * next());
    const outline = Array.from({ length: 12 }, (_, k): Point => {
      const angle = (k * Math.PI) / 6;
      const reach = radius * (1 + 0.15 * Math.sin(angle * 2 + n));
      return [centre[0] + reach * Math.cos(angle), centre[1] + reach * Math.sin(angle)];
    });
    land.push({ use: 'town', shape: outline });
    outline.forEach((from, k) => {
      addStreet('Am Dorfrand', 'lane', from, outline[(k + 1) % outline.length], name);
    });
    part(outline, 3, 1, name);
    const [x, y] = centre;
    if (Math.abs(y - railAt(x)) > radius / 2) return;
    alongRailway(outline, name);
    const crossing = [1, -1].map((side): Point => [x, railAt(x) + side * railSideAt(x)]);
    roads.push({ name: '', class: 'lane', line: crossing, place: name });
  }
  VILLAGES.forEach((name, n) => village(name, villageAt(n), n));
  RAIL_VILLAGES.forEach(({ name, x, after }, n) => {
    const centre: Point = [x, railAt(x)];
    village(name, centre, n);
    const from = villageAt(VILLAGES.indexOf(after));
    const bend = between(from, centre, 0.5);
    const line: Point[] = [from, [bend[0], bend[1] + 260], centre];
    roads.push({ name: roadTo(name), class: 'radial', line, place: name });
  });

  const rail = EAST_WEST.map((x): Point => [x, railAt(x)]);
  roads.push({ name: '', class: 'rail', line: rail, place: 'Morlen' });
  for (const track of [-27, -18, -9, 9, 18, 27]) {
    const [x] = STATION;
    const yard = [-330, -240, 240, 330].map((dx, n): Point => [
      x + dx,
      railAt(x + dx) + (n === 1 || n === 2 ? track : 0),
    ]);
    roads.push({ name: '', class: 'rail', line: yard, place: 'Morlen' });
  }

  return {
    roads,
    land,
    buildings,
    river: ribbon(riverAt, RIVER_WIDTH),
    banks: ribbon(riverAt, RIVER_WIDTH + 110),
    districts: districts(suburbs),
    spot,
    radials: RADIALS,
  };
}

const villageRadius = (n: number) => 5_400 + ((n * 977) % 2_300);
const villageAt = (n: number) => spot(RADIALS[n], villageRadius(n));

/** Names for the parts of the town, given to where they belong by the compass. */
function districts(builtUp: readonly Point[]): City['districts'] {
  const compass = ['Ost', 'Nordost', 'Nord', 'Nordwest', 'West', 'Südwest', 'Süd', 'Südost'];
  const free = [...builtUp];
  const nearestTo = (at: Point): Point => {
    free.sort((a, b) => distance(a, at) - distance(b, at));
    return free.shift()!;
  };
  const suburbs = [
    'Auental',
    'Sonnenhöhe',
    'Neue Mühle',
    'Galgenberg',
    'Weidach',
    'Hafen',
    'Klosterhof',
    'Ziegelei',
  ];
  return [
    { name: 'Morlen', at: [0, 60], rank: 0 },
    { name: 'Altstadt', at: [-60, -120], rank: 2 },
    ...compass.flatMap((name, n) => {
      const angle = (n * Math.PI) / 4;
      const at = (radius: number): Point => [radius * Math.cos(angle), radius * Math.sin(angle)];
      return [
        ...(n % 2 ? [] : [{ name: `${name}stadt`, at: at(1_420), rank: 2 }]),
        { name: suburbs[n], at: nearestTo(at(2_600)), rank: 3 },
      ];
    }),
    ...VILLAGES.map((name, n) => ({ name, at: villageAt(n), rank: 1 })),
    ...RAIL_VILLAGES.map(({ name, x }) => ({ name, at: [x, railAt(x)] as Point, rank: 1 })),
  ];
}

export interface Address {
  readonly street: string;
  readonly number: string;
  readonly city: string;
  readonly at: Point;
}

/** Tells whether a point lies in a house. */
function houseFinder(buildings: readonly Polygon[]): (point: Point) => boolean {
  const SIZE = 50;
  const cells = new Map<number, Polygon[]>();
  const key = (x: number, y: number) => Math.floor(x / SIZE) * 10_000 + Math.floor(y / SIZE);
  for (const house of buildings) {
    for (const cell of new Set(house.map(([x, y]) => key(x, y)))) {
      if (!cells.has(cell)) cells.set(cell, []);
      cells.get(cell)!.push(house);
    }
  }
  return (point) => !!cells.get(key(...point))?.some((house) => inside(house, point));
}

/** Numbers for the houses along the streets, odd ones on the left. */
export function createAddresses({
  roads,
  buildings,
}: Pick<City, 'roads' | 'buildings'>): Address[] {
  const inHouse = houseFinder(buildings);
  const plots = new Map<string, number>();
  return roads.flatMap(({ name, class: type, line, place }) => {
    if (!name || type === 'path' || type === 'rail' || name === 'Umgehungsstraße') return [];
    const key = `${place}/${name}`;
    const length = Math.min(lengthOf(line), type === 'radial' ? 2_800 : Infinity);
    const addresses: Address[] = [];
    let plot = plots.get(key) ?? 0;
    for (let metres = 12; metres < length - 8; metres += 21) {
      const { point, angle } = along(line, metres);
      for (const side of [1, -1]) {
        const behind = (deep: number): Point => [
          point[0] - Math.sin(angle) * deep * side,
          point[1] + Math.cos(angle) * deep * side,
        ];
        const at = [10, 15].map(behind).find(inHouse);
        const number = String(2 * plot + (side === 1 ? 1 : 2));
        if (at) addresses.push({ street: name, number, city: place, at });
      }
      plot++;
    }
    plots.set(key, plot);
    return addresses;
  });
}
