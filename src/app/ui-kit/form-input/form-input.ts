import {
  afterRenderEffect,
  booleanAttribute,
  Component,
  computed,
  ElementRef,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';

import { FormField, newInputId, Required } from '../form-field/form-field';
import { UserEdits } from '../form-field/user-edits';

/**
 * A labelled native input. It reports what its user has edited, never what its owner has set, and
 * each time first whether that is valid. What is wrong shows only after the field was left.
 */
@Component({
  selector: 'app-form-input',
  imports: [FormField],
  templateUrl: './form-input.html',
  styles: `
    .center-text {
      text-align: center;
    }
  `,
})
export class FormInputComponent {
  /** Of the native input; "numeric" is a text typed with the phone's digits. */
  readonly type = input('text');
  readonly value = input<string | null>();
  readonly name = input('formInputName');
  readonly label = input<string | null>();
  readonly readonly = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly required = input<Required>(false);
  readonly autocomplete = input<string>();
  readonly minLength = input<number>();
  readonly maxLength = input<number>();
  readonly min = input<number | string>();
  readonly max = input<number | string>();
  /** The whole text must match it. */
  readonly pattern = input<string>();
  readonly showInlineIcon = input(false, { transform: booleanAttribute });
  readonly showInfoText = input(false, { transform: booleanAttribute });
  readonly centerText = input(false, { transform: booleanAttribute });
  /** How long nobody must have typed before the edit is reported. */
  readonly debounceChangeMS = input<number>();

  readonly valueChange = output<string>();
  /** False for an empty text, too. */
  readonly validityChange = output<boolean>();

  protected readonly id = newInputId();
  protected readonly isNumeric = computed(() => this.type() === 'numeric');
  protected readonly edits = new UserEdits(() => this.report());
  private readonly touched = signal(false);
  private readonly isWrong = signal(false);
  protected readonly hasError = computed(() => this.touched() && this.isWrong());
  protected readonly description = computed(() => {
    if (this.hasError()) return `${this.id}-error`;
    return this.showInfoText() ? `${this.id}-info` : null;
  });

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  constructor() {
    // Not only typing puts a field right or wrong.
    afterRenderEffect(() => {
      this.value();
      this.required();
      this.pattern();
      this.disabled();
      this.check();
    });
  }

  /** Marks the whole text, so that the next key replaces it. */
  select(): void {
    this.field().nativeElement.select();
  }

  protected edit(): void {
    this.check();
    this.edits.edited(this.debounceChangeMS());
  }

  protected leave(): void {
    this.edits.finish();
    this.touched.set(true);
  }

  /** A range only limits what is reported as valid. */
  private check(): void {
    const { valid, rangeUnderflow, rangeOverflow } = this.field().nativeElement.validity;
    this.isWrong.set(!valid && !rangeUnderflow && !rangeOverflow);
  }

  private report(): void {
    const { value, validity } = this.field().nativeElement;
    this.validityChange.emit(validity.valid && value !== '');
    this.valueChange.emit(value);
  }
}
