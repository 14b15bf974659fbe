import {
  along,
  area,
  centroid,
  distance,
  inset,
  leftOf,
  lengthOf,
  longestAxis,
  random,
  type Point,
  type Polygon,
} from './geometry.ts';
import { roadTo, streetNames, VILLAGES } from './names.ts';

export type RoadClass = 'ring' | 'radial' | 'street' | 'lane' | 'path' | 'rail';
export interface Road {
  readonly name: string;
  readonly class: RoadClass;
  readonly line: readonly Point[];
  /** The village it lies in, the town otherwise. */
  readonly place: string;
}

export type LandUse =
  | 'park'
  | 'cemetery'
  | 'allotments'
  | 'school'
  | 'hospital'
  | 'wood'
  | 'field'
  | 'built'
  | 'square';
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

const riverAt = (x: number) =>
  -640 + 130 * Math.sin(x / 1_050 + 0.6) + 420 * Math.sin(x / 4_100 + 0.15);
const railAt = (x: number) => 1_230 + 160 * Math.sin(x / 3_600);
export const STATION: Point = [140, railAt(140)];

const nearRiver = ([x, y]: Point, margin = 0) =>
  Math.abs(y - riverAt(x)) < RIVER_WIDTH / 2 + 8 + margin;
const nearRail = ([x, y]: Point, margin = 0) =>
  Math.abs(y - railAt(x)) < (Math.abs(x - STATION[0]) < 340 ? 42 : 14) + margin;

/** A town grows neither round nor straight: rings are bent, and so are the roads out of it. */
function spot(angle: number, radius: number): Point {
  const bent = angle + 0.14 * Math.sin(2.3 * angle + 1) * (radius / 3_300);
  const warped = radius * (1 + 0.12 * Math.sin(2 * angle) + 0.06 * Math.sin(3 * angle));
  return [warped * Math.cos(bent), warped * Math.sin(bent)];
}

const arc = (from: number, to: number, radius: number): Point[] => {
  const steps = Math.max(2, Math.ceil(Math.abs(to - from) / 0.09));
  return Array.from({ length: steps + 1 }, (_, n) =>
    spot(from + ((to - from) * n) / steps, radius),
  );
};

const ribbon = (at: (x: number) => number, width: number): Point[] => {
  const xs = Array.from({ length: 241 }, (_, n) => -12_000 + n * 100);
  return [
    ...xs.map((x): Point => [x, at(x) - width / 2]),
    ...xs.reverse().map((x): Point => [x, at(x) + width / 2]),
  ];
};

export function createCity(): City {
  const next = random(20_251);
  const roads: Road[] = [];
  const land: Land[] = [];
  const buildings: Polygon[] = [];
  const townName = streetNames(next);
  const oldTownName = streetNames(next, true);

  /** Streets end at the river and the railway: only the main roads cross. */
  function addStreet(name: string, type: RoadClass, from: Point, to: Point, place: string): void {
    const length = distance(from, to);
    let piece: Point[] = [];
    const end = () => {
      if (piece.length > 1 && distance(piece[0], piece.at(-1)!) > 25) {
        roads.push({ name, class: type, line: [piece[0], piece.at(-1)!], place });
      }
      piece = [];
    };
    for (let metres = 0; metres <= length; metres += Math.min(10, length)) {
      const { point } = along([from, to], metres);
      if (nearRiver(point, QUAY - 62) || nearRail(point, 4)) end();
      else piece.push(point);
    }
    end();
  }

  function build(block: Polygon, old: boolean, dense: boolean): void {
    const plot = inset(block, old ? 4.5 : 7);
    if (plot.length < 3 || area(plot) < 150) return;
    const keep = (house: Polygon) => {
      if (house.length < 3 || area(house) < 30) return;
      const middle = centroid(house);
      if (!nearRiver(middle, 66) && !nearRail(middle, 14)) buildings.push(house);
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
    if (nearRail(middle, 120)) return false;
    const uses: [LandUse, number][] = [
      ['park', 0.5],
      ['school', 0.68],
      ['cemetery', 0.78],
      ['allotments', 0.93],
      ['hospital', 1],
    ];
    const chosen = old ? 0 : next();
    const [use] = uses.find(([, upTo]) => chosen < upTo)!;
    const shape = inset(cell, 6);
    land.push({ use, shape, name: specialName(use) });
    if (use === 'school' || use === 'hospital') build(inset(cell, 22), false, true);
    else {
      // Paths from the corners to somewhere in the middle
      const hub: Point = [middle[0] + next() * 20 - 10, middle[1] + next() * 20 - 10];
      cell
        .filter((_, n) => n % Math.ceil(cell.length / 4) === 0)
        .forEach((corner) => {
          if (!nearRiver(corner) && !nearRiver(hub)) {
            roads.push({ name: '', class: 'path', line: [corner, hub], place: 'Morlen' });
          }
        });
    }
    return true;
  }

  let specials = 0;
  function specialName(use: LandUse): string {
    const people = [
      'Anna Seger',
      'Ernst Bohm',
      'Luise Kern',
      'Paul Reimers',
      'Clara Voss',
      'Otto Lang',
    ];
    const person = people[specials++ % people.length];
    const trees = ['Linden', 'Rosen', 'Schloss', 'Stadt', 'Kastanien', 'Volks', 'Birken', 'Bürger'];
    const tree = trees[specials % trees.length];
    const names: Partial<Record<LandUse, string>> = {
      park: `${tree}park`,
      school: `${person.replace(' ', '-')}-Schule`,
      cemetery: `${['Nord', 'Süd', 'Ost', 'West', 'Wald'][specials % 5]}friedhof`,
      allotments: `Gartenverein ${tree.replace(/s$/, '')}grund`,
      hospital: specials % 2 ? 'Klinikum Morlen' : `${person.split(' ')[0]}-Hospital`,
    };
    return names[use] ?? '';
  }

  /** Halves a cell by a street until a block is left. */
  function part(cell: Polygon, zone: number, depth: number, place = 'Morlen'): void {
    const size = area(cell);
    if (size < 400) return;
    const old = zone === 0;
    if (place === 'Morlen' && special(cell, old)) return;
    if (size < BLOCKS[zone]) {
      land.push({ use: 'built', shape: cell });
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
    if (halves.some((half) => half.length < 3 || area(half) < size / 6)) {
      land.push({ use: 'built', shape: cell });
      return;
    }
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

  for (const [name, side] of [
    ['Nordufer', 1],
    ['Südufer', -1],
  ] as const) {
    const line = Array.from({ length: 49 }, (_, n): Point => {
      const x = -2_400 + n * 100;
      return [x, riverAt(x) + side * QUAY];
    });
    roads.push({ name, class: 'street', line, place: 'Morlen' });
  }

  // The town, sector by sector
  const square = [0, 1, 2, 3, 4, 5].map((n): Point => [
    48 * Math.cos((n * Math.PI) / 3) - 20,
    34 * Math.sin((n * Math.PI) / 3) + 15,
  ]);
  part(arc(0, 2 * Math.PI, RINGS[0]).slice(0, -1), 0, 0);
  land.push({ use: 'square', shape: square, name: 'Marktplatz' });
  const inside = (house: Polygon) => distance(centroid(house), centroid(square)) < 44;
  for (let n = buildings.length - 1; n >= 0; n--) if (inside(buildings[n])) buildings.splice(n, 1);

  RADIALS.forEach((from, n) => {
    const to = RADIALS[n + 1] ?? RADIALS[0] + 2 * Math.PI;
    for (let zone = 1; zone < RINGS.length; zone++) {
      const halves = zone === 3 ? [from, (from + to) / 2, to] : [from, to];
      halves.slice(1).forEach((end, half) => {
        const sector = [
          ...arc(halves[half], end, RINGS[zone]),
          ...arc(end, halves[half], RINGS[zone - 1]),
        ];
        // A town's edge is ragged: half of the outer parts are still country.
        if (zone === 3 && (n * 2 + half) % 5 > 2) country(sector);
        else part(sector, zone, 0);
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
    land.push({ use: smooth > 0.7 ? 'wood' : 'field', shape: cell });
  }

  // Villages at the ends of the roads
  VILLAGES.forEach((village, n) => {
    const centre = spot(RADIALS[n], villageRadius(n));
    const radius = VILLAGE_RADIUS * (0.75 + 0.4 * next());
    const outline = Array.from({ length: 12 }, (_, k): Point => {
      const angle = (k * Math.PI) / 6;
      const reach = radius * (1 + 0.15 * Math.sin(angle * 2 + n));
      return [centre[0] + reach * Math.cos(angle), centre[1] + reach * Math.sin(angle)];
    });
    part(outline, 3, 1, village);
  });

  const rail = Array.from({ length: 241 }, (_, n): Point => {
    const x = -12_000 + n * 100;
    return [x, railAt(x)];
  });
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
    districts: districts(),
    spot,
    radials: RADIALS,
  };
}

const villageRadius = (n: number) => 5_400 + ((n * 977) % 2_300);

function districts(): City['districts'] {
  const compass = ['Ost', 'Nordost', 'Nord', 'Nordwest', 'West', 'Südwest', 'Süd', 'Südost'];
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
        { name: suburbs[n], at: at(2_600), rank: 3 },
      ];
    }),
    ...VILLAGES.map((name, n) => ({ name, at: spot(RADIALS[n], villageRadius(n)), rank: 1 })),
  ];
}

/** A house number on every plot along the streets, odd ones on the left. */
export interface Address {
  readonly street: string;
  readonly number: string;
  readonly city: string;
  readonly at: Point;
}

export function createAddresses(roads: readonly Road[]): Address[] {
  const taken = new Map<string, number>();
  return roads.flatMap(({ name, class: type, line, place }) => {
    if (!name || type === 'path' || type === 'rail' || name === 'Umgehungsstraße') return [];
    const key = `${place}/${name}`;
    const length = Math.min(lengthOf(line), type === 'radial' ? 2_800 : Infinity);
    const addresses: Address[] = [];
    let plot = taken.get(key) ?? 0;
    for (let metres = 12; metres < length - 8; metres += 21) {
      const { point, angle } = along(line, metres);
      for (const side of [1, -1]) {
        const at: Point = [
          point[0] - Math.sin(angle) * 14 * side,
          point[1] + Math.cos(angle) * 14 * side,
        ];
        if (nearRiver(at, 30) || nearRail(at, 10)) continue;
        const number = 2 * plot + (side === 1 ? 1 : 2);
        addresses.push({ street: name, number: String(number), city: place, at });
      }
      plot++;
    }
    taken.set(key, plot);
    return addresses;
  });
}
