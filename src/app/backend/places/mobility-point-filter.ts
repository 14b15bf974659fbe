/** One line of a stop's departures that a passenger wants to see. */
export interface MobilityPointFilterEntry {
  readonly lineName: string;
  readonly destinationText: string;
  /** The stop's id; known once it is stored. */
  readonly placeId?: number | null;
}
