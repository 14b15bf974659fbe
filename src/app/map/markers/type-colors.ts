/** One colour for each means of transport and kind of place: on markers, lines and badges. */
export const TYPE_COLORS: Readonly<Record<string, string>> = {
  PUBLIC_TRANSPORT: '#b3123a',
  BUS: '#b3123a',
  BUS_STOP: '#b3123a',
  VANTRO: '#b3123a',
  INDIVIDUAL: '#63707d',
  POI: '#63707d',
  ADDRESS: '#63707d',
  BIKE_SHARING: '#008000',
  BIKE_SHARING_STATION: '#008000',
  CAR_SHARING: '#ff8402',
  CAR_SHARING_STATION: '#ff8402',
  TANDRO: '#ff8402',
  RAILWAY: '#000000',
  RAILWAY_STATION: '#000000',
  KABINENBAHN: '#000000',
  S_BAHN: '#408335',
  S_BAHNHOF: '#408335',
  U_BAHN: '#062d9b',
  U_BAHNHOF: '#062d9b',
  STRASSENBAHN: '#83235b',
  STRASSENBAHNHALTESTELLE: '#83235b',
  SCOOTER: '#fad201',
  TAXI: '#c41a3c',
  ON_DEMAND: '#30afc8',
  UNKNOWN: '#244093',
};

/** The colours as properties of the page: `var(--color_BUS)`. */
export const MapStylesheet = `:root{${Object.entries(TYPE_COLORS)
  .map(([type, color]) => `--color_${type}:${color}`)
  .join(';')}}`;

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
