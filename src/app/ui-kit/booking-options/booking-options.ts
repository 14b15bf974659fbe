import { booleanAttribute, Component, computed, input, linkedSignal, output } from '@angular/core';

import { ItemIcon } from '../item-icon/item-icon';
import {
  CounterConfig,
  LabeledSelectionItemComponent,
} from '../labeled-selection-item/labeled-selection-item';

/** Chosen or not, one of several at most, or a number. */
export type BookingOptionType = 'selectable' | 'radio' | 'countable';

export type BookingOptionId =
  | 'adult'
  | 'babyStrollers'
  | 'child'
  | 'childSeat'
  | 'luggage'
  | 'passenger'
  | 'walker'
  | 'wheelchair';

/** An extra of a ride, or the persons who ride. */
export interface BookingOption {
  readonly id: BookingOptionId;
  readonly type: BookingOptionType;
  /** Of those without a number 1 when it is chosen, otherwise 0. */
  readonly count: number;
  readonly text: string;
  readonly subText?: string;
  readonly icon?: ItemIcon;
  readonly disabled?: boolean;
  readonly counterConfig?: Omit<CounterConfig, 'value'>;
}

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
        // Its row stays as it is: only the buttons are greyed.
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
