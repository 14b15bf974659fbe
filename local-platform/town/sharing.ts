import type { Address, City } from './city.ts';
import { random, type Point } from './geometry.ts';
import type { Network } from './network.ts';

export type StationKind =
  | 'BIKE_SHARING_STATION'
  | 'CAR_SHARING_STATION'
  | 'PARKHAUS'
  | 'PARKPLATZ'
  | 'CHARGING_STATION'
  | 'BIKE_BOX'
  | 'MOBILITAETSSTATION'
  | 'ON_DEMAND_SPOT'
  | 'POI';

export interface Station {
  readonly id: string;
  readonly kind: StationKind;
  readonly name: string;
  readonly provider: string;
  readonly address: Address;
  readonly capacity: number;
}

export type VehicleType = 'SCOOTER' | 'BIKE_SHARING' | 'CAR_SHARING' | 'ROLLER_SHARING';

export interface Vehicle {
  readonly id: string;
  readonly name: string;
  readonly type: VehicleType;
  readonly provider: string;
  readonly at: Point;
  /** Per cent. */
  readonly battery: number;
}

const STATIONS: readonly [kind: StationKind, provider: string, count: number, capacity: number][] =
  [
    ['BIKE_SHARING_STATION', 'RADURA', 90, 16],
    ['CAR_SHARING_STATION', 'BRENKO', 55, 5],
    ['PARKHAUS', 'MPRK', 9, 420],
    ['PARKPLATZ', 'MPRK', 16, 120],
    ['CHARGING_STATION', 'STADTWERKE', 70, 4],
    ['BIKE_BOX', 'RADBOX', 8, 24],
    ['MOBILITAETSSTATION', 'WENDRA', 12, 10],
    ['ON_DEMAND_SPOT', 'rufa', 160, 0],
  ];

const PREFIXES: Partial<Record<StationKind, string>> = {
  PARKHAUS: 'Parkhaus ',
  PARKPLATZ: 'Parkplatz ',
  MOBILITAETSSTATION: 'Mobilstation ',
};

const SHOPS = [
  'Bäckerei',
  'Apotheke',
  'Café',
  'Buchhandlung',
  'Kiosk',
  'Gasthaus',
  'Markt',
  'Blumen',
];
const OWNERS = [
  'Adler',
  'Behrens',
  'Dorn',
  'Falk',
  'Hagen',
  'Kern',
  'Lenz',
  'Merten',
  'Sander',
  'Voss',
];
const SIGHTS = [
  'Rathaus',
  'Stadtmuseum',
  'Theater am Ufer',
  'Marienkirche',
  'Stadthalle',
  'Schwimmbad',
];

/** Addresses nearer to the centre are drawn more often, as there is more going on. */
function someAddress(addresses: readonly Address[], next: () => number): Address {
  for (;;) {
    const address = addresses[Math.floor(next() * addresses.length)];
    if (next() < 1 / (1 + Math.hypot(...address.at) / 1_500)) return address;
  }
}

export function createStations(
  city: City,
  network: Network,
  addresses: readonly Address[],
): Station[] {
  const next = random(77);
  const stations: Station[] = [];
  const add = (kind: StationKind, name: string, provider: string, address: Address, capacity = 0) =>
    stations.push({
      id: String(20_000 + stations.length),
      kind,
      name,
      provider,
      address,
      capacity,
    });

  for (const [kind, provider, count, most] of STATIONS) {
    const taken = new Set<string>();
    for (let n = 0; n < count; n++) {
      const address = someAddress(addresses, next);
      const street = `${PREFIXES[kind] ?? ''}${address.street}`;
      const name = taken.has(street) ? `${street} ${address.number}` : street;
      taken.add(name);
      add(kind, name, provider, address, Math.ceil(most * (0.5 + next() / 2)));
    }
  }
  SIGHTS.forEach((name) => add('POI', name, 'MORLEN', someAddress(addresses, next)));
  city.land
    .filter(({ name }) => name)
    .forEach(({ name = '', shape }) => {
      const address = { ...addresses[0], street: name, number: '', at: shape[0] };
      add('POI', name, 'MORLEN', address);
    });
  for (let n = 0; n < 1_500; n++) {
    const name = `${SHOPS[Math.floor(next() * SHOPS.length)]} ${OWNERS[Math.floor(next() * OWNERS.length)]}`;
    add('POI', name, 'MORLEN', someAddress(addresses, next));
  }
  return stations;
}

/** How full a station is: busy by day, filled up at night, and never the same as its neighbour. */
export function free({ id, capacity }: Station, now: Date): number {
  const hour = now.getHours() + now.getMinutes() / 60;
  const phase = random(Number(id))() * 24;
  const wave = (1 + Math.sin(((hour + phase) / 12) * Math.PI)) / 2;
  return Math.round(capacity * wave);
}

export const FLEETS: readonly [type: VehicleType, provider: string, count: number][] = [
  ['SCOOTER', 'TIER', 1_500],
  ['SCOOTER', 'VOI', 1_300],
  ['BIKE_SHARING', 'RADURA', 1_100],
  ['CAR_SHARING', 'MILES', 500],
  ['ROLLER_SHARING', 'MOPPA', 400],
  ['BIKE_SHARING', 'DALVO', 200],
];

/** Where the free-floating vehicles stand at a time. Every few hours somebody has moved each one. */
export function createFleet(addresses: readonly Address[]): (now: Date) => Vehicle[] {
  return (now) => {
    const hours = now.getTime() / 3_600_000;
    return FLEETS.flatMap(([type, provider, count]) =>
      Array.from({ length: count }, (_, n): Vehicle => {
        const own = random(n * 31 + provider.length * 7_919 + type.length * 104_729);
        const stay = 3 + own() * 9;
        const round = Math.floor(hours / stay + own());
        const next = random(Math.floor(own() * 1e9) + round);
        const { at } = someAddress(addresses, next);
        const number = 1_000 + n;
        return {
          id: `${provider}-${number}`,
          name: String(number),
          type,
          provider,
          at: [at[0] + next() * 10 - 5, at[1] + next() * 10 - 5],
          battery: Math.round(8 + next() * 92),
        };
      }),
    );
  };
}
