import { booleanAttribute, Component, computed, input, linkedSignal, output } from '@angular/core';

import type { BookingOption } from '../../core/options/booking-option';
import { LabeledSelectionItemComponent } from '../labeled-selection-item/labeled-selection-item';

/** Rows in which the options of a ride are chosen. It never changes the records of its owner. */
@Component({
  selector: 'app-booking-options',
  imports: [LabeledSelectionItemComponent],
  templateUrl: './booking-options.html',
})
export class BookingOptionsComponent {
  readonly bookingOptions = input<readonly BookingOption[]>([]);
  readonly disabled = input(false, { transform: booleanAttribute });
  /** The changed option; of those that a "radio" option has cleared nothing is told. */
  readonly changeHandler = output<BookingOption>();

  /** As they stand now. */
  readonly chosenOptions = linkedSignal(() => this.bookingOptions());
  protected readonly rows = computed(() =>
    this.chosenOptions().map((option) => {
      const isCounted = option.type === 'countable';
      const counter = { ...option.counterConfig, value: option.count, step: 1 };
      return {
        option,
        isSelected: !isCounted && option.count > 0,
        // The row of a number stays as it is: only its buttons are greyed.
        isDisabled: !isCounted && (this.disabled() || option.disabled),
        counterConfig: this.disabled() ? { ...counter, disabled: true } : counter,
      };
    }),
  );

  protected handleSelectionChange(isSelected: boolean, option: BookingOption): void {
    this.change(option, isSelected ? 1 : 0);
  }

  protected handleCounterChange(count: number, option: BookingOption): void {
    this.change(option, count);
  }

  protected handleRadioButtonClicked(option: BookingOption): void {
    this.change(option, option.count ? 0 : 1);
  }

  private change({ id, type }: BookingOption, count: number): void {
    const isCleared = (other: BookingOption) => type === 'radio' && other.type === 'radio';
    this.chosenOptions.update((options) =>
      options.map((option) => {
        if (option.id === id) return { ...option, count };
        return isCleared(option) ? { ...option, count: 0 } : option;
      }),
    );
    this.changeHandler.emit(this.chosenOptions().find((option) => option.id === id)!);
  }
}
