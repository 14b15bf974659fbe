import { MAX_ZOOM, NUMBERS_ZOOM } from './tiles.ts';

const COUNTRY = '#eff0e3';
const TOWN = '#f3f2ec';
const WATER = '#bfdcea';
const GREEN = '#dcebd0';
const ROAD = '#ffffff';
const MAIN_ROAD = '#fdf3dc';
const CASING = '#dcd9d1';
const LABEL = '#6f7480';

// Taken from the device's own fonts; the first one also gives the weight.
const REGULAR = ['Noto Sans', 'Open Sans', 'Roboto', 'sans-serif'];
const BOLD = ['Noto Sans Bold', ...REGULAR];

/** Villages first, then the parts of the town. */
const SEEN_FROM = [
  'all',
  ['>', ['get', 'rank'], 0],
  ['<=', ['get', 'rank'], ['step', ['zoom'], 1, 11.5, 2, 12, 3]],
];

/** [zoom, width, zoom, width, …], growing as the ground does. */
const width = (...stops: number[]) => ['interpolate', ['exponential', 1.6], ['zoom'], ...stops];
const isClass = (...classes: string[]) => ['in', ['get', 'class'], ['literal', classes]];
const isUse = (...uses: string[]) => ['in', ['get', 'use'], ['literal', uses]];

const fill = (id: string, layer: string, color: string, filter?: unknown, more: object = {}) => ({
  id,
  type: 'fill',
  source: 'default',
  'source-layer': layer,
  ...(filter ? { filter } : {}),
  paint: { 'fill-color': color },
  ...more,
});

const line = (id: string, color: string, wide: unknown, filter: unknown, more: object = {}) => ({
  id,
  type: 'line',
  source: 'default',
  'source-layer': 'road',
  filter,
  layout: { 'line-cap': 'round', 'line-join': 'round' },
  paint: { 'line-color': color, 'line-width': wide, ...more },
});

const label = (id: string, layer: string, layout: object, more: object = {}, color = LABEL) => ({
  id,
  type: 'symbol',
  source: 'default',
  'source-layer': layer,
  layout: { 'text-field': ['get', 'name'], 'text-font': REGULAR, ...layout },
  paint: { 'text-color': color, 'text-halo-color': '#ffffff', 'text-halo-width': 1.4 },
  ...more,
});

const LANE = width(13, 0.6, 15, 4, 18, 26);
const STREET = width(12, 0.6, 15, 6, 18, 34);
const MAIN = width(9, 0.8, 12, 2.4, 15, 9, 18, 46);
const outside = (wide: unknown[]) => [
  ...wide.slice(0, 3),
  ...wide.slice(3).map((value, n) => (n % 2 ? (value as number) + 1.6 : value)),
];

/** The town's map as a style document. `base` is the address below which the map is served. */
export function createStyle(base: string): object {
  return {
    version: 8,
    name: 'Morlen',
    sources: {
      default: { type: 'vector', tiles: [`${base}/tiles/{z}/{x}/{y}.pbf`], maxzoom: MAX_ZOOM },
      numbers: {
        type: 'vector',
        tiles: [`${base}/numbers/{z}/{x}/{y}.pbf`],
        minzoom: NUMBERS_ZOOM,
        maxzoom: NUMBERS_ZOOM,
      },
    },
    layers: [
      { id: 'background', type: 'background', paint: { 'background-color': COUNTRY } },
      fill('wood', 'land', '#d2e2c3', isUse('wood')),
      fill('town', 'land', TOWN, isUse('town')),
      fill('green', 'land', GREEN, isUse('park', 'cemetery', 'allotments', 'banks')),
      fill('institution', 'land', '#ece8f0', isUse('school', 'hospital')),
      fill('water', 'water', WATER),
      line('path', '#ffffff', width(14, 0.5, 18, 5), isClass('path')),
      {
        ...fill('building', 'building', '#e5e2db', undefined, { minzoom: 13 }),
        paint: {
          'fill-color': '#e5e2db',
          'fill-opacity': ['interpolate', ['linear'], ['zoom'], 13, 0.3, 14.5, 1],
        },
      },
      fill('square', 'land', '#fbfaf6', isUse('square')),
      line('lane-casing', CASING, outside(LANE), isClass('lane')),
      line('street-casing', CASING, outside(STREET), isClass('street')),
      line('main-casing', '#e2d5b6', outside(MAIN), isClass('ring', 'radial')),
      line('lane', ROAD, LANE, isClass('lane')),
      line('street', ROAD, STREET, isClass('street')),
      line('main', MAIN_ROAD, MAIN, isClass('ring', 'radial')),
      line('rail', '#b9b5bd', width(9, 0.8, 14, 1.6, 18, 5), isClass('rail')),
      line('rail-ties', '#f7f6f8', width(13, 0.4, 14, 0.8, 18, 3), isClass('rail'), {
        'line-dasharray': [4, 4],
      }),
      label(
        'river',
        'river',
        {
          'symbol-placement': 'line',
          'text-size': 14,
          'text-letter-spacing': 0.4,
          'symbol-spacing': 500,
        },
        {},
        '#5f97b5',
      ),
      label(
        'street-name',
        'road',
        {
          'symbol-placement': 'line',
          'text-size': ['interpolate', ['linear'], ['zoom'], 14, 11, 18, 15],
          'symbol-spacing': 320,
          'text-max-angle': 25,
        },
        { minzoom: 15, filter: isClass('street', 'lane') },
      ),
      label(
        'main-name',
        'road',
        {
          'symbol-placement': 'line',
          'text-size': ['interpolate', ['linear'], ['zoom'], 13, 11, 18, 16],
          'symbol-spacing': 380,
        },
        { minzoom: 13, filter: isClass('ring', 'radial') },
      ),
      {
        id: 'house-number',
        type: 'symbol',
        source: 'numbers',
        'source-layer': 'number',
        minzoom: 17,
        layout: { 'text-field': ['get', 'number'], 'text-font': REGULAR, 'text-size': 11 },
        paint: { 'text-color': '#8b8f99' },
      },
      label(
        'landmark',
        'landmark',
        { 'text-size': 12, 'text-max-width': 7 },
        { minzoom: 14.5 },
        '#5d7a4b',
      ),
      label(
        'place_label_other',
        'place',
        {
          'text-font': BOLD,
          'text-size': ['match', ['get', 'rank'], 1, 14, 2, 14, 12],
          'text-letter-spacing': 0.04,
          'symbol-sort-key': ['get', 'rank'],
        },
        { filter: SEEN_FROM, minzoom: 9, maxzoom: 16 },
        '#4c515c',
      ),
      label(
        'country_label',
        'place',
        { 'text-font': BOLD, 'text-size': 20 },
        { filter: ['==', ['get', 'rank'], 0], maxzoom: 13 },
        '#2b2e36',
      ),
    ],
  };
}
