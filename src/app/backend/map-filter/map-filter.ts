/** A group of providers that the map can show or hide. */
export interface MapFilterResponse {
  readonly mapRootFilterType: MapRootFilterType;
  /** In the order in which they are shown. */
  readonly mapFilterDtos: readonly MapFilterDto[];
}

export type MapRootFilterType =
  'CAR_FILTER' | 'BIKE_FILTER' | 'SCOOTER_FILTER' | 'ROLLER_FILTER' | 'BIKE_BOX_FILTER';

export interface MapFilterDto {
  /** A provider, or a kind of place. */
  readonly filterType: 'MOBILITY_TYPE' | 'PLACE_TYPE';
  /** The provider's name as searches send it, or the name of the kind of place. */
  readonly filterValue: string;
  /** The type of the provider's vehicles, or the map filter's flag. */
  readonly type: string;
}
