/** The weather at one place and moment. */
export interface WeatherInfo {
  /** "RAIN", "CLEAR_DAY" and others: has an icon and a name. */
  readonly code?: string | null;
  /** Degrees Celsius. */
  readonly temperature?: number | null;
  /** Per cent, as is the humidity. */
  readonly cloudCover?: number | null;
  readonly humidity?: number | null;
  /** Millimetres. */
  readonly precipitation?: number | null;
  /** Kilometres per hour. */
  readonly windSpeed?: number | null;
  /** Unix seconds. */
  readonly time?: number | null;
  /** Who says so. */
  readonly provider?: string | null;
  readonly location?: { readonly name?: string | null; readonly city?: string | null } | null;
}
