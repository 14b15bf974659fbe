import { morlen, type Station, type StationKind } from '../town/index.ts';

const KINDS: readonly [kind: StationKind, provider: string][] = [
  ['BIKE_SHARING_STATION', 'RADURA'],
  ['CAR_SHARING_STATION', 'BRENKO'],
  ['PARKPLATZ', 'MPRK'],
];
/** With the town's own places these are 20,000, of which a phone shows 500 at a time. */
const COUNT = 18_900;
const REACH = 3_170; // metres
const GOLDEN_ANGLE = 2.399963;

/** Stations as dense as in no real town, to see what the map can bear: evenly spread, as in a sunflower. */
export const crowdedStations = (): Station[] =>
  Array.from({ length: COUNT }, (_, n) => {
    const away = REACH * Math.sqrt(n / COUNT);
    const at = [away * Math.cos(n * GOLDEN_ANGLE), away * Math.sin(n * GOLDEN_ANGLE)] as const;
    const [kind, provider] = KINDS[n % KINDS.length];
    const { addresses } = morlen();
    return {
      id: String(1_000_000 + n),
      kind,
      provider,
      name: `Station ${n + 1}`,
      address: { ...addresses[n % addresses.length], at },
      capacity: 5 + (n % 150),
    };
  });
