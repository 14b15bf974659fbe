import type { CaTripleg } from '../../core/device/sensing-plugin';

const TYPES: ReadonlyMap<string, string> = new Map([
  ['bike', 'BIKE_SHARING'],
  ['scooter', 'BIKE_SHARING'],
  ['bus', 'PUBLIC_TRANSPORT'],
  ['car', 'CAR_SHARING'],
  ['train', 'RAILWAY'],
  ['tram', 'RAILWAY'],
  ['subway', 'RAILWAY'],
  ['onFoot', 'INDIVIDUAL'],
]);

/** From the SDK's words to the app's. */
export const CaMobilityTypeMapper = {
  convertCaMobilityToMobilityType: (mode: string): string => TYPES.get(mode) ?? 'UNKNOWN',

  /** The SDK's own choice, else the most probable means of transport; of equal ones the first. */
  getMajorityMode(leg: CaTripleg): string | undefined {
    if (leg.majorityMode) return leg.majorityMode;
    const probabilities = leg.transportProbabilities ?? [];
    return leg.transportModes?.[probabilities.indexOf(Math.max(...probabilities))];
  },
};
