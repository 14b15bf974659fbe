import { disc, onOwnGround, onPin, wordmark } from './marker-shapes';
import type { Pictogram } from './pictograms';
import { markerColor } from './marker-colors';

/** The signs that each tenant has, in one drawing for all or in its own. */
const SIGNS = {
  'bike-icon': 'bike',
  'bike_and_ride-icon': 'bikeBox',
  'bus-icon': 'bus',
  'car-icon': 'car',
  'charging-icon': 'plug',
  'default-icon': 'pin',
  finish_flag: 'flag',
  'foot-icon': 'walker',
  'own-bike-icon': 'ownBike',
  'own-car-icon': 'ownCar',
  'parkhaus-icon': 'garage',
  'parkplatz-icon': 'parking',
  'roller-icon': 'moped',
  's-bahn-icon': 'sBahn',
  'scooter-icon': 'scooter',
  'kabinenbahn-icon': 'cableCar',
  'strassenbahn-icon': 'tram',
  'taxi-icon': 'taxi',
  'train-icon': 'train',
  'u-bahn-icon': 'uBahn',
} as const satisfies Record<string, Pictogram>;
export type MarkerIcon = keyof typeof SIGNS;

const BASKET_SIGNS = {
  bus: ['BUS', 'bus'],
  train: ['RAILWAY', 'train'],
  's-bahn': ['S_BAHN', 'sBahn'],
  kabinenbahn: ['KABINENBAHN', 'cableCar'],
  strassenbahn: ['STRASSENBAHN', 'tram'],
  'u-bahn': ['U_BAHN', 'uBahn'],
  parking: ['PARKING', 'parking'],
  'ev-charging': ['EV_CHARGING', 'plug'],
  'on-demand': ['ON_DEMAND', 'van'],
} as const satisfies Record<string, readonly [type: string, Pictogram]>;
export type BasketIcon = keyof typeof BASKET_SIGNS;

const VARIATIONS: Readonly<Record<string, Partial<Record<MarkerIcon, string>>>> = {
  wendra: {},
  kostel: {
    // Black, with yellow windows and lights
    'bus-icon': `<path fill="#fec014" d="M11 12h18v18H11z"/><g color="#000">${onPin('bus')}</g>`,
  },
  tumo: { 'bus-icon': onOwnGround('#0b708c', onPin('bus')) },
  dalvo: { 'bus-icon': onOwnGround('#c73164', onPin('bus')) },
};

const assets = new Map<string, string>();
for (const [tenant, own] of Object.entries(VARIATIONS)) {
  for (const [name, sign] of Object.entries(SIGNS)) {
    assets.set(`./${tenant}/assets/markers/${name}.svg`, own[name as MarkerIcon] ?? onPin(sign));
  }
  for (const [name, [type, sign]] of Object.entries(BASKET_SIGNS)) {
    assets.set(
      `./${tenant}/custom/services/map/markers/basketIcons/${name}.svg`,
      disc(markerColor(type), onPin(sign)),
    );
  }
}

/** A tenant's drawing. One that is missing is a fault of the build and is told at once. */
export function markerAsset(key: string): string {
  const drawing = assets.get(key);
  if (!drawing) throw new Error(`There is no marker drawing ${key}`);
  return drawing;
}

/** The same for all tenants: what providers have on their vehicles. */
export const providerGraphics = {
  tier: onOwnGround('#0b7a72', wordmark('TIER'), '#fffaf6'),
  tierBike: onOwnGround('#0b7a72', onPin('bike'), '#fffaf6'),
  nextbikeStation: wordmark('next', 'bike'),
  nextbikeVehicle: onOwnGround('#ffffff', wordmark('next', 'bike'), '#014a99'),
  radura: onPin('bike'),
  voi: onOwnGround('#e8505b', wordmark('VOI')),
  lime: onOwnGround('#a8d400', wordmark('LIME'), '#14161b'),
  miles: onOwnGround('#1d4fd8', wordmark('MILES')),
  moppa: onOwnGround('#6b3fa0', onPin('moped')),
  ioki: wordmark('ioki'),
  rufa: wordmark('rufa'),
  onDemand: onPin('van'),
  onDemandTumo: onPin('ownCar'),
};
