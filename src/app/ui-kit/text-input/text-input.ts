import { Component, ElementRef, input, linkedSignal, output, viewChild } from '@angular/core';
import closeIcon from '@material-symbols/svg-400/outlined/close.svg';

import { TextPipe } from '../../core/text/text.pipe';
import { Icon } from '../icon/icon';

/**
 * A search field. Its owner feeds the text back by `value`, which brings the button to clear it;
 * what is marked `appendedConent` stands beside the field.
 */
@Component({
  selector: 'app-text-input',
  imports: [Icon, TextPipe],
  templateUrl: './text-input.html',
  styleUrl: './text-input.scss',
})
export class TextInputComponent {
  readonly type = input<string>();
  readonly value = input<string | null>();
  readonly placeholder = input('');
  readonly hasError = input(false);
  readonly errorText = input<string | null>();

  readonly userInput = output<string>();

  protected readonly closeIcon = closeIcon;
  protected readonly text = linkedSignal(() => this.value() ?? '');
  private readonly field = viewChild<ElementRef<HTMLInputElement>>('field');
  /** Whether the last key typed something, which is reported already. */
  private typed = false;

  focusToInput(): void {
    this.field()?.nativeElement.focus();
  }

  protected clearInput(): void {
    const field = this.field()?.nativeElement;
    if (field) field.value = '';
    this.text.set('');
    this.userInput.emit('');
    field?.focus();
  }

  /** A method, since "typed = false" in the template would return false and so swallow the key. */
  protected pressKey(): void {
    this.typed = false;
  }

  /** Also a paste, a dictation or a suggestion, which press no key. */
  protected edit(text: string): void {
    this.typed = true;
    this.userInput.emit(text);
  }

  /** A key that changes nothing asks for the same text again. */
  protected releaseKey(text: string): void {
    if (!this.typed) this.userInput.emit(text);
  }
}
