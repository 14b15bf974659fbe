import type { PlaceType } from '../../core/formats/place-type';

/** A place as journeys, weather, taxis and on-demand rides spell it. */
export interface LocationDTO {
  readonly id?: number | null;
  readonly name?: string | null;
  readonly city?: string | null;
  readonly district?: string | null;
  /** Track or stop position. */
  readonly indicator?: string | null;
  readonly lat: number;
  readonly lon: number;
  readonly type?: PlaceType | null;
  readonly street?: string | null;
  readonly number?: string | null;
  readonly postCode?: string | null;
  readonly country?: string | null;
  readonly countryCode?: string | null;
  /** Of public transport's stops only. */
  readonly sourceSystemId?: string | null;
}
