import type { Booking } from '../../backend/bookings/booking';
import type { CalendarVehicle } from '../../backend/places/place-information';

/** A column: one vehicle and when it is taken. */
export interface TimetableRow {
  readonly title: string;
  readonly object?: CalendarVehicle | null;
  readonly events: readonly TimetableEvent[];
}

export interface TimetableEvent {
  readonly title: string;
  readonly startDate: Date;
  readonly endDate: Date;
  readonly booking?: Booking | null;
}

/** The period that is marked in a column. */
export interface TimetableSelection {
  readonly row: TimetableRow;
  readonly startDate: Date;
  readonly endDate: Date;
  /** Of the column, from 0. */
  readonly index: number;
}

const QUARTER = 15 * 60_000;

/** The hours from a first one until midnight. Lengths are told in quarters of an hour, from its begin. */
export class TimetableDay {
  readonly begin: Date;
  readonly end: Date;
  /** Each as a point in time: where the clocks change, a day has more or fewer. */
  readonly hours: readonly Date[];
  readonly length: number;

  constructor(date: Date) {
    const { minutes, rest } = { minutes: date.getMinutes(), rest: date.getTime() % 60_000 };
    this.begin = new Date(date.getTime() - minutes * 60_000 - rest);
    this.end = new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1);
    this.length = (this.end.getTime() - this.begin.getTime()) / QUARTER;
    this.hours = Array.from({ length: Math.ceil(this.length / 4) }, (_, hour) => this.at(hour * 4));
  }

  at(quarter: number): Date {
    return new Date(this.begin.getTime() + quarter * QUARTER);
  }

  start({ startDate }: TimetableEvent): number {
    return Math.max(0, this.quartersTo(startDate));
  }

  /** How long the event takes of this day. */
  lengthOf(event: TimetableEvent): number {
    const end = Math.min(this.length, this.quartersTo(event.endDate));
    return Math.max(0, end - this.start(event));
  }

  private quartersTo(time: Date): number {
    return (time.getTime() - this.begin.getTime()) / QUARTER;
  }

  /** Free for all of this time. */
  isFree({ events }: TimetableRow, start: Date, end: Date): boolean {
    const isTaken = events.some(({ startDate, endDate }) => start < endDate && end > startDate);
    return !isTaken && start >= this.begin && end <= this.end;
  }

  /** The quarter that is touched, so many quarters below the top of a column; null where it is taken. */
  mark(row: TimetableRow, index: number, touched: number): TimetableSelection | null {
    const quarter = Math.floor(touched);
    const [startDate, endDate] = [this.at(quarter), this.at(quarter + 1)];
    return this.isFree(row, startDate, endDate) ? { row, startDate, endDate, index } : null;
  }

  /** The end follows the finger, but over nothing that is taken, and not before the start. */
  drawTo(mark: TimetableSelection, touched: number): TimetableSelection {
    const endDate = this.at(Math.min(Math.ceil(touched), this.length));
    const isPossible = endDate > mark.startDate && this.isFree(mark.row, mark.startDate, endDate);
    return isPossible && endDate.getTime() !== mark.endDate.getTime() ? { ...mark, endDate } : mark;
  }

  /** All quarters in which a period can begin. */
  possibleStarts(row: TimetableRow): Date[] {
    return this.steps(0).filter((start) => this.mark(row, 0, this.quartersTo(start)));
  }

  /** Until when the vehicle can be had from then on. */
  possibleEnds(row: TimetableRow, start: Date): Date[] {
    return this.steps(this.quartersTo(start) + 1).filter((end) => this.isFree(row, start, end));
  }

  private steps(first: number): Date[] {
    return Array.from({ length: this.length - first + 1 }, (_, n) => this.at(first + n));
  }
}
