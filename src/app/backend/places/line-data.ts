/** The course of a trip. */
export interface LineData {
  /** Tickets to later stops can be bought. */
  readonly bookable?: boolean | null;
  readonly linePredictions?: readonly LinePrediction[] | null;
  /** Epoch milliseconds, as are all times here. */
  readonly predictionTime?: number | null;
}

export interface LinePrediction {
  /** The stop's `sourceSystemId`. */
  readonly stopID: string;
  readonly stopPointName: string;
  readonly stopPointCity?: string | null;
  readonly lineName: string;
  readonly plannedTime: number;
  /** Absent where nobody knows better than the timetable. */
  readonly actualTime?: number | null;
  /** Rises along the course. */
  readonly visitNumber: number;
}
