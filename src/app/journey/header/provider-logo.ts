const LOGOS: ReadonlyMap<string, string> = new Map([
  ['MILES', 'miles'],
  ['NEXTBIKE', 'nextbike'],
  ['TIER', 'tier'],
  ['TIER-BIKE', 'tier-bike'],
  ['MOPPA', 'moppa'],
  ['VOI', 'voi'],
  ['LIME-SCOOTER', 'lime'],
  ['LIME-BIKE', 'lime'],
]);

/** The sign of a sharing provider, or of the one who brings them together. */
export const providerLogo = (provider?: string | null): string =>
  `assets/logos/${LOGOS.get(provider?.toUpperCase() ?? '') ?? 'fenwo'}.svg`;
