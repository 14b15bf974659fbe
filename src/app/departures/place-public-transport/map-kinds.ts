import type { MobilityTypeFilter } from '../../core/formats/mobility-type-filter';

/** The switch of the map that a means of transport follows. */
const SWITCHES = new Map<string, keyof MobilityTypeFilter>([
  ['PUBLIC_TRANSPORT', 'BUS_STOP'],
  ['BUS', 'BUS_STOP'],
  ['RAILWAY', 'RAIL_STATION'],
  ['S_BAHN', 'S_BAHNHOF'],
  ['U_BAHN', 'U_BAHNHOF'],
  ['STRASSENBAHN', 'STRASSENBAHNHALTESTELLE'],
  ['KABINENBAHN', 'KABINENBAHN'],
]);

/** What has no switch, or is not yet known to be switched off, shows. */
export function isShownOnMap(mobilityType: string, filter?: MobilityTypeFilter): boolean {
  const flag = SWITCHES.get(mobilityType);
  return !flag || !filter || !!filter[flag];
}
