import { TYPE_COLORS } from '../../core/formats/type-colors';

/** What stands for itself on the map only, and is no colour of the page. */
const MARKER_COLORS: Readonly<Record<string, string>> = {
  ...TYPE_COLORS,
  PUBLIC_TRANSPORT_STATION: '#b3123a',
  RAIL_STATION: '#000000',
  PARKHAUS: '#5b8fde',
  PARKING: '#5b8fde',
  PARKPLATZ: '#5b8fde',
  EV_CHARGING: '#3b50ff',
  CHARGING_STATION: '#397f43',
  BIKE_BOX: '#008000',
  ON_DEMAND_SPOT: '#30afc8',
  'finish-ON_DEMAND': '#30afc8',
  OWN_BIKE: '#4c6170',
  OWN_CAR: '#4c6170',
  LOCATION: '#4c6170',
  TIER: '#0b7a72',
  finish: '#000000',
};

export const DEFAULT_COLOR = '#b3123a';

export function markerColor(type: string): string {
  return Object.hasOwn(MARKER_COLORS, type) ? MARKER_COLORS[type] : DEFAULT_COLOR;
}

const INK = '#14161b';
const LIGHT = ['#ff8402', '#fad201', '#30afc8'];

/** The colour of signs on a ground: ink where white could not be read. */
export function signColor(ground: string): string {
  return LIGHT.includes(ground) ? INK : '#ffffff';
}
