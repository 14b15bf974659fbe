import type { Position } from '../../core/position/map.service';

/** A part of the world between two of its corners. */
export interface Bounds {
  readonly northWest: Position;
  readonly southEast: Position;
}

/** Where a map should look. */
export interface MapFocus extends Position {
  /** Without one the map keeps its zoom. */
  readonly zoom?: number;
  /** Pixels below the middle of the map, for a sheet that covers part of it. */
  readonly offsetY?: number;
}

/** What is loaded for a map. */
export interface Area extends Bounds {
  /** The zoom for which the area was loaded. */
  readonly zoom: number;
}

/** How far an area reaches beyond each edge of the screen, as a part of the screen. */
const MARGIN = 0.25;

/**
 * What to load for a view: some more than is visible, so that small moves show nothing new and need
 * nothing. The former area stays as long as it will do.
 */
export function areaFor(view: Bounds, zoom: number, former: Area | null): Area {
  if (former && covers(former, view) && Math.abs(former.zoom - zoom) < 1) return former;
  const { northWest, southEast } = view;
  const down = (northWest.lat - southEast.lat) * MARGIN;
  const right = (southEast.lng - northWest.lng) * MARGIN;
  return {
    northWest: { lat: northWest.lat + down, lng: northWest.lng - right },
    southEast: { lat: southEast.lat - down, lng: southEast.lng + right },
    zoom,
  };
}

/** What a map that is still to come will show, so that its data comes with it, not after it. */
export function boundsOf(
  { lat, lng }: Position,
  zoom: number,
  { width, height }: { readonly width: number; readonly height: number },
): Bounds {
  const pixel = 360 / (512 * 2 ** zoom);
  const right = (pixel * width) / 2;
  const up = ((pixel * height) / 2) * Math.cos((lat * Math.PI) / 180);
  return {
    northWest: { lat: lat + up, lng: lng - right },
    southEast: { lat: lat - up, lng: lng + right },
  };
}

export function contains({ northWest, southEast }: Bounds, { lat, lng }: Position): boolean {
  return (
    lat <= northWest.lat && lat >= southEast.lat && lng >= northWest.lng && lng <= southEast.lng
  );
}

export const covers = (area: Bounds, view: Bounds): boolean =>
  contains(area, view.northWest) && contains(area, view.southEast);

export const middleOf = ({ northWest, southEast }: Bounds): Position => ({
  lat: (northWest.lat + southEast.lat) / 2,
  lng: (northWest.lng + southEast.lng) / 2,
});
