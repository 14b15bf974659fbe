import { Component, computed, input, output } from '@angular/core';

import type { BookingOption, BookingOptionId } from '../../core/options/booking-option';
import { TextPipe } from '../../core/text/text.pipe';
import { LabeledSelectionItemComponent } from '../../ui-kit/labeled-selection-item/labeled-selection-item';
import type { ChosenOption } from '../state/on-demand-booking';

/** Who rides: everybody in one number, or adults and children. A limit for all together goes before theirs. */
@Component({
  selector: 'app-passenger-selection',
  imports: [LabeledSelectionItemComponent, TextPipe],
  template: `
    <h2 class="section-title">
      {{ 'ON_DEMAND_WHO_IS_DRIVING' | text: 'Wer fährt mit?' }}
    </h2>
    <div class="rows">
      @for (row of rows(); track row.option.id) {
        <app-labeled-selection-item
          [icon]="row.option.icon"
          [label]="row.option.text"
          [sublabel]="row.option.subText"
          [type]="row.option.type"
          [hasSubmenu]="false"
          [clickable]="false"
          [counterConfig]="row.counterConfig"
          (counterChange)="change(row.option.id, $event)"
        />
      }
    </div>
  `,
})
export class PassengerSelectionComponent {
  readonly isAccumulatedSelection = input<boolean | null>();
  readonly personOptions = input<readonly BookingOption[]>([]);
  readonly selectedPersons = input<readonly ChosenOption[]>([]);
  readonly maxAdult = input<number>();
  readonly maxChild = input<number>();
  readonly maxPassenger = input<number>();
  readonly totalMax = input<number>();

  readonly handleAdultChange = output<number>();
  readonly handleChildChange = output<number>();
  readonly handlePassengerChange = output<number>();

  protected readonly rows = computed(() =>
    this.personOptions().map((option) => {
      const value = this.countOf(option.id);
      const max = this.mostOf(option.id);
      return { option, counterConfig: { ...option.counterConfig, step: 1, value, max } };
    }),
  );

  protected change(id: BookingOptionId, count: number): void {
    if (id === 'child') this.handleChildChange.emit(count);
    else if (id === 'adult') this.handleAdultChange.emit(count);
    else this.handlePassengerChange.emit(count);
  }

  private countOf(id: BookingOptionId): number {
    return this.selectedPersons().find((one) => one.id === id)?.count ?? 0;
  }

  private mostOf(id: BookingOptionId): number | undefined {
    if (this.isAccumulatedSelection()) return this.maxPassenger();
    const total = this.totalMax();
    // One adult may always ride, also when more children were counted than are allowed here.
    if (total && id === 'adult') return Math.max(1, total - this.othersThan(id));
    if (total) return total - Math.max(1, this.othersThan(id));
    return id === 'child' ? this.maxChild() : this.maxAdult();
  }

  private othersThan(id: BookingOptionId): number {
    const others = this.personOptions().filter((option) => option.id !== id);
    return others.reduce((sum, option) => sum + this.countOf(option.id), 0);
  }
}
