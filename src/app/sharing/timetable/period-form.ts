import { Component, computed, input, linkedSignal, output, signal } from '@angular/core';

import { DatePipe } from '../../core/formats/date.pipe';
import { isSameJson } from '../../core/load/is-same-json';
import { TextPipe } from '../../core/text/text.pipe';
import type { TimetableDay, TimetableRow, TimetableSelection } from './timetable-day';

/**
 * The same selection as in the grid, for users who can't draw. Visible once a keyboard or screen reader moves
 * the focus here.
 */
@Component({
  selector: 'app-period-form',
  imports: [DatePipe, TextPipe],
  template: `
    <form (submit)="$event.preventDefault(); submit()">
      <label>
        {{ 'TIMETABLE_CHOICE_VEHICLE' | text: 'Fahrzeug' }}
        <select #vehicle (change)="index.set(vehicle.selectedIndex)">
          @for (row of rows(); track $index) {
            <option [selected]="$index === index()">{{ row.title }}</option>
          }
        </select>
      </label>
      <label>
        {{ 'TIMETABLE_CHOICE_FROM' | text: 'Von' }}
        <select #from (change)="start.set(starts()[from.selectedIndex])">
          @for (time of starts(); track time.getTime()) {
            <option [selected]="time === start()">{{ time | date: 'HH:mm' }}</option>
          }
        </select>
      </label>
      <label>
        {{ 'TIMETABLE_CHOICE_TO' | text: 'Bis' }}
        <select #to (change)="end.set(ends()[to.selectedIndex])">
          @for (time of ends(); track time.getTime()) {
            <option [selected]="time === end()">
              {{ time.getTime() === day().end.getTime() ? '24:00' : (time | date: 'HH:mm') }}
            </option>
          }
        </select>
      </label>
      <button type="submit" class="button outline" [attr.aria-disabled]="!end() || null">
        {{ 'TIMETABLE_CHOICE_BOOK' | text: 'Buchen' }}
      </button>
    </form>
  `,
  styles: `
    :host {
      display: block;
    }
    :host(:not(:focus-within)) {
      position: absolute;
      inline-size: 1px;
      block-size: 1px;
      overflow: hidden;
      clip-path: inset(50%);
    }
    form {
      display: flex;
      flex-wrap: wrap;
      align-items: end;
      gap: 8px 16px;
      padding: 8px var(--side) 12px;
    }
    label {
      flex: 1 1 5rem;
      color: var(--ink-2);
      font: var(--text-small) var(--face);
    }
    label:first-child {
      flex-basis: 100%;
    }
    select {
      display: block;
      inline-size: 100%;
      min-block-size: 48px;
      color: var(--ink);
      background: var(--surface);
      border: 1px solid var(--edge);
      border-radius: var(--radius);
      font: var(--text-row) var(--face);
    }
  `,
})
export class PeriodFormComponent {
  readonly day = input.required<TimetableDay>();
  readonly rows = input.required<readonly TimetableRow[]>();
  readonly selected = output<TimetableSelection>();

  protected readonly index = signal(0);
  private readonly row = computed(() => this.rows()[this.index()]);
  protected readonly starts = computed(() => this.day().possibleStarts(this.row()));
  /** Keeps the selected start for as long as it is available. */
  protected readonly start = linkedSignal<Date[], Date | undefined>({
    source: this.starts,
    computation: (starts, previous) =>
      starts.find((time) => isSameJson(time, previous?.value)) ?? starts[0],
  });
  protected readonly ends = computed(
    () => {
      const start = this.start();
      return start ? this.day().possibleEnds(this.row(), start) : [];
    },
    { equal: isSameJson },
  );
  /** An hour after the start, or earlier if the vehicle is booked by then. */
  protected readonly end = linkedSignal<Date | undefined>(
    () => this.ends()[3] ?? this.ends().at(-1),
  );

  protected submit(): void {
    const [startDate, endDate] = [this.start(), this.end()];
    if (startDate && endDate) {
      this.selected.emit({ row: this.row(), startDate, endDate, index: this.index() });
    }
  }
}
