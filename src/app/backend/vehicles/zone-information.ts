/** Where a provider's vehicles may go and stand: lists of GeoJSON areas. */
export interface ZoneInformation {
  readonly operationsZone?: readonly ZoneFeature[] | null;
  readonly noParkingZone?: readonly ZoneFeature[] | null;
  readonly parkingSpotZone?: readonly ZoneFeature[] | null;
  readonly mandatoryParkingZone?: readonly ZoneFeature[] | null;
  readonly slowZone?: readonly ZoneFeature[] | null;
  readonly customZone?: readonly ZoneFeature[] | null;
}

/** Rings of longitude and latitude, each closed: an outline, then its holes. */
export type ZonePolygon = [number, number][][];

export interface ZoneFeature {
  readonly type: 'Feature';
  readonly geometry:
    | { readonly type: 'Polygon'; readonly coordinates: ZonePolygon }
    | { readonly type: 'MultiPolygon'; readonly coordinates: ZonePolygon[] };
  /** A custom zone brings its own colour. */
  readonly properties: { readonly color?: string };
}
