import { gzipSync } from 'node:zlib';

import { GeoJSONVT } from '@maplibre/geojson-vt';
import { fromGeojsonVt } from '@maplibre/vt-pbf';

import type { Address, City } from './city.ts';
import type { Point, Polygon } from './geometry.ts';
import { toLngLat } from './position.ts';

type Properties = Readonly<Record<string, string | number>>;

const feature = (type: string, coordinates: unknown, properties: Properties) => ({
  type: 'Feature',
  geometry: { type, coordinates },
  properties,
});
const ring = (shape: Polygon) => [[...shape, shape[0]].map(toLngLat)];

/** The deepest zoom that has tiles of its own; beyond it the map enlarges them. */
export const MAX_ZOOM = 14;
export const NUMBERS_ZOOM = 16;

function index(features: readonly object[], maxZoom: number) {
  // Its parameter's type comes from a package that nobody here needs otherwise.
  return new GeoJSONVT(
    { type: 'FeatureCollection', features },
    {
      maxZoom,
      indexMaxZoom: 5,
      buffer: 64,
      tolerance: 3,
    },
  );
}

export interface Tiles {
  /** Compressed, or null where there is nothing. */
  tile(z: number, x: number, y: number): Uint8Array | null;
  numbers(z: number, x: number, y: number): Uint8Array | null;
}

export function createTiles(city: City, addresses: readonly Address[]): Tiles {
  const layers = {
    land: index(
      [
        ...city.land.map(({ use, shape }) => feature('Polygon', ring(shape), { use })),
        feature('Polygon', ring(city.banks), { use: 'banks' }),
      ],
      MAX_ZOOM,
    ),
    water: index([feature('Polygon', ring(city.river), {})], MAX_ZOOM),
    building: index(
      city.buildings.map((shape) => feature('Polygon', ring(shape), {})),
      MAX_ZOOM,
    ),
    road: index(
      city.roads.map(({ name, class: type, line }) =>
        feature('LineString', line.map(toLngLat), { name, class: type }),
      ),
      MAX_ZOOM,
    ),
    place: index(
      city.districts.map(({ name, at, rank }) => feature('Point', toLngLat(at), { name, rank })),
      MAX_ZOOM,
    ),
    landmark: index(
      city.land
        .filter(({ name }) => name)
        .map(({ name = '', use, shape }) =>
          feature('Point', toLngLat(middleOf(shape)), { name, use }),
        ),
      MAX_ZOOM,
    ),
    river: index(
      [
        feature(
          'LineString',
          city.river
            .slice(0, city.river.length / 2)
            .map(([x, y]): Point => [x, y + 46])
            .map(toLngLat),
          { name: 'Erle' },
        ),
      ],
      MAX_ZOOM,
    ),
  };
  // Houses come with the zoom at which one can tell them apart.
  const firstZoom: Readonly<Record<string, number>> = { building: 13, landmark: 13 };

  const encode = (indexes: Readonly<Record<string, GeoJSONVT>>) => {
    const made = new Map<string, Uint8Array | null>();
    return (z: number, x: number, y: number) => {
      const key = `${z}/${x}/${y}`;
      if (!made.has(key)) {
        const found = Object.entries(indexes).flatMap(([name, one]) => {
          const tile = z >= (firstZoom[name] ?? 0) ? one.getTile(z, x, y) : null;
          return tile ? [[name, tile] as const] : [];
        });
        const bytes = found.length
          ? gzipSync(fromGeojsonVt(Object.fromEntries(found), { version: 2, extent: 4096 }))
          : null;
        made.set(key, bytes);
      }
      return made.get(key)!;
    };
  };
  // Not everybody looks closely enough to see them.
  let numbers: ReturnType<typeof encode> | null = null;
  const numberIndex = () =>
    index(
      addresses.map(({ number, at }) => feature('Point', toLngLat(at), { number })),
      NUMBERS_ZOOM,
    );
  return {
    tile: encode(layers),
    numbers: (...tile) => (numbers ??= encode({ number: numberIndex() }))(...tile),
  };
}

function middleOf(shape: Polygon): Point {
  const sum = shape.reduce(([x, y], [px, py]): Point => [x + px, y + py], [0, 0] as Point);
  return [sum[0] / shape.length, sum[1] / shape.length];
}
