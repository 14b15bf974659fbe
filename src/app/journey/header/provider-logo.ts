const LOGOS: ReadonlyMap<string, string> = new Map([
  ['MILES', 'miles'],
  ['NEXTBIKE', 'nextbike'],
  ['TIER', 'tier'],
  ['TIER-BIKE', 'tier-bike'],
  ['MOPPA', 'moppa'],
  ['RADURA', 'radura'],
  ['VOI', 'voi'],
  ['LIME-SCOOTER', 'lime'],
  ['LIME-BIKE', 'lime'],
]);

/** Null for a provider without one: what he lends says more than somebody else's sign. */
export function providerLogo(provider?: string | null): string | null {
  const logo = LOGOS.get(provider?.toUpperCase() ?? '');
  return logo ? `assets/logos/${logo}.svg` : null;
}
