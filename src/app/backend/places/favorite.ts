export type FavoriteType =
  | 'PLACE'
  | 'CONNECTION'
  | 'AVATAR'
  | 'HOME'
  | 'MOBILITYPOINTFILTER'
  | 'PLACETYPEFILTER'
  | 'START_PAGE';

/** Something that a customer keeps on the platform. */
export interface Favorite {
  /** Missing until the platform has stored it. */
  readonly id?: number | null;
  readonly type: FavoriteType;
  /** JSON text; what it holds depends on the type. */
  readonly content: string;
}
