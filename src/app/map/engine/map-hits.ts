import type { Point } from 'geojson';
import type { Map, MapGeoJSONFeature } from 'maplibre-gl';

import { isTappable } from './layers';

/** Something drawn that was tapped. */
export interface MapHit {
  readonly source: string;
  readonly properties: Readonly<Record<string, unknown>>;
}

interface Pixel {
  readonly x: number;
  readonly y: number;
}

/** Markers are smaller than fingers: so many pixels around a tap count, too. */
const FINGER = 14;
/** What stands so close to the foot of a pin is hidden by it. */
const HIDDEN = 5;

/**
 * What a tap there can mean: the topmost marker and what lies or stands under it; where there is
 * none, what is near, the nearest first.
 */
export function hitsAt(map: Map, tap: Pixel): MapHit[] {
  const layers = map.getLayersOrder().filter(isTappable);
  const around = ({ x, y }: Pixel, pixels: number) =>
    map.queryRenderedFeatures(
      [
        [x - pixels, y - pixels],
        [x + pixels, y + pixels],
      ],
      { layers },
    );
  const footOf = ({ geometry }: MapGeoJSONFeature) =>
    map.project((geometry as Point).coordinates as [number, number]);
  const away = (hit: MapGeoJSONFeature) => {
    const { x, y } = footOf(hit);
    return Math.hypot(x - tap.x, y - tap.y);
  };

  const hits = around(tap, 0);
  return hits.length
    ? [...hits, ...around(footOf(hits[0]), HIDDEN)]
    : around(tap, FINGER).sort((one, other) => away(one) - away(other));
}
