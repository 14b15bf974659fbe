import { AppConfig } from '../../core/config/app-config';
import type { Pictogram } from '../../ui-kit/type-icon/pictograms';
import { typeColor, typePictogram } from '../../ui-kit/type-icon/type-signs';
import { disc, onOwnGround, onPin, wordmark } from './marker-shapes';

/** The files of a tenant's own drawings; what it doesn't draw itself is drawn as for everybody. */
const MARKERS = {
  bike: 'bike-icon',
  bikeBox: 'bike_and_ride-icon',
  bus: 'bus-icon',
  car: 'car-icon',
  plug: 'charging-icon',
  pin: 'default-icon',
  flag: 'finish_flag',
  walker: 'foot-icon',
  ownBike: 'own-bike-icon',
  ownCar: 'own-car-icon',
  garage: 'parkhaus-icon',
  parking: 'parkplatz-icon',
  moped: 'roller-icon',
  sBahn: 's-bahn-icon',
  scooter: 'scooter-icon',
  cableCar: 'kabinenbahn-icon',
  tram: 'strassenbahn-icon',
  taxi: 'taxi-icon',
  train: 'train-icon',
  uBahn: 'u-bahn-icon',
} as const satisfies Record<Exclude<Pictogram, 'van'>, string>;

const BASKETS: ReadonlyMap<string, string> = new Map([
  ['BUS', 'bus'],
  ['RAILWAY', 'train'],
  ['S_BAHN', 's-bahn'],
  ['KABINENBAHN', 'kabinenbahn'],
  ['STRASSENBAHN', 'strassenbahn'],
  ['U_BAHN', 'u-bahn'],
  ['PARKING', 'parking'],
  ['EV_CHARGING', 'ev-charging'],
  ['ON_DEMAND', 'on-demand'],
]);

const VARIATIONS: Readonly<Record<string, Partial<Record<Pictogram, string>>>> = {
  wendra: {},
  kostel: {
    // Black, with yellow windows and lights
    bus: `<path fill="#fec014" d="M11 12h18v18H11z"/><g color="#000">${onPin('bus')}</g>`,
  },
  tumo: { bus: onOwnGround('#0b708c', onPin('bus')) },
  dalvo: { bus: onOwnGround('#c73164', onPin('bus')) },
};

const markerKey = (tenant: string, file: string) => `./${tenant}/assets/markers/${file}.svg`;
const basketKey = (tenant: string, file: string) =>
  `./${tenant}/custom/services/map/markers/basketIcons/${file}.svg`;

const assets = new Map<string, string>();
for (const [tenant, own] of Object.entries(VARIATIONS)) {
  for (const [name, file] of Object.entries(MARKERS)) {
    const pictogram = name as Pictogram;
    assets.set(markerKey(tenant, file), own[pictogram] ?? onPin(pictogram));
  }
  for (const [type, file] of BASKETS) assets.set(basketKey(tenant, file), typeDisc(type));
}

/** A tenant's drawing. One that is missing is a fault of the build and is told at once. */
export function markerAsset(key: string): string {
  const drawing = assets.get(key);
  if (!drawing) throw new Error(`There is no marker drawing ${key}`);
  return drawing;
}

/** A sign as this build's tenant has it. */
export function markerSign(pictogram: Pictogram): string {
  return pictogram === 'van'
    ? providerGraphics.onDemand
    : markerAsset(markerKey(AppConfig.TENANT, MARKERS[pictogram]));
}

export function basketSign(type: string): string {
  const file = BASKETS.get(type);
  return file ? markerAsset(basketKey(AppConfig.TENANT, file)) : typeDisc(type);
}

function typeDisc(type: string): string {
  return disc(typeColor(type), onPin(typePictogram(type) ?? 'pin'));
}

/** The same for all tenants: what providers have on their vehicles. */
export const providerGraphics = {
  tier: onOwnGround('#0b7a72', wordmark('TIER'), '#fffaf6'),
  tierBike: onOwnGround('#0b7a72', onPin('bike'), '#fffaf6'),
  nextbikeStation: wordmark('next', 'bike'),
  // White all over it would be lost on a light map.
  nextbikeVehicle: onOwnGround(
    '#014a99',
    `<circle cx="20" cy="20" r="16" fill="#fff"/><g transform="translate(2.4 2.4) scale(.88)">${wordmark('next', 'bike')}</g>`,
    '#014a99',
  ),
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
