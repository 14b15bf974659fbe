import {
  afterRenderEffect,
  booleanAttribute,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';

import { TextPipe } from '../../core/text/text.pipe';
import { TextService } from '../../core/text/text.service';
import { Required } from '../form-field/form-field';
import { FormInputComponent } from '../form-input/form-input';
import {
  countries,
  Country,
  CountryCode,
  countryOf,
  exampleOf,
  movedTo,
  PhoneInputValue,
  phoneNumber,
  search,
} from './phone-number';

/**
 * A phone number of any country. The country follows a typed dial code, or is chosen from a list
 * that can be searched. Heavy: only for what loads late.
 */
@Component({
  selector: 'app-phone-input',
  imports: [FormInputComponent, TextPipe],
  templateUrl: './phone-input.html',
  styleUrl: './phone-input.scss',
  host: {
    '(focusout)': 'leaveFor($event.relatedTarget)',
    '(keydown.escape)': 'escape($event)',
    '(document:pointerdown)': 'leaveFor($event.target)',
  },
})
export class PhoneInputComponent {
  private readonly texts = inject(TextService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** A number, or its international form as it is stored. */
  readonly value = input<PhoneInputValue | string | null>();
  readonly name = input('phone');
  readonly label = input<string | null>();
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly required = input<Required>(false);
  /** Two-letter codes of those offered; without any all are. */
  readonly preferredCountries = input<readonly string[]>([]);

  /** Null until the number is complete. */
  readonly valueChange = output<PhoneInputValue | null>();
  readonly validityChange = output<boolean>();

  /** What the owner was told last: when that comes back, it must not replace what is being typed. */
  private told: string | null | undefined;
  protected readonly text = linkedSignal<string | null, string>({
    source: () => {
      const value = this.value();
      return (typeof value === 'object' ? value?.e164Number : value) || null;
    },
    computation: (stored, previous) =>
      previous && stored === this.told
        ? previous.value
        : (phoneNumber(stored ?? '', 'DE')?.internationalNumber ?? stored ?? ''),
  });
  protected readonly country = linkedSignal<string, CountryCode>({
    source: this.text,
    computation: (text, previous) => countryOf(text, previous?.value ?? 'DE'),
  });
  private readonly phone = computed(() => phoneNumber(this.text(), this.country()));
  protected readonly isWrong = computed(() => !!this.text() && !this.phone());
  protected readonly example = computed(() => exampleOf(this.country()));

  private readonly list = computed(() =>
    countries(this.texts.getCurrentLangKey(), this.preferredCountries()),
  );
  /** Whoever types a number from elsewhere keeps it. */
  protected readonly chosen = computed(
    () => countries(this.texts.getCurrentLangKey(), [this.country()])[0],
  );
  protected readonly isOpen = signal(false);
  protected readonly searched = signal('');
  protected readonly found = computed(() => search(this.list(), this.searched()));
  private readonly field = viewChild.required(FormInputComponent);
  private readonly query = viewChild<ElementRef<HTMLInputElement>>('query');

  constructor() {
    afterRenderEffect(() => this.query()?.nativeElement.focus());
  }

  protected type(text: string): void {
    this.text.set(text);
    this.report();
  }

  /** A complete number is shown as it will be used. */
  protected tidy(): void {
    const phone = this.phone();
    if (phone) this.text.set(phone.internationalNumber);
  }

  protected toggleCountries(): void {
    this.searched.set('');
    this.isOpen.update((isOpen) => !isOpen);
  }

  protected choose(country: Country | undefined): void {
    if (!country) return;
    const text = movedTo(this.text(), this.country(), country.code);
    const isTyped = !!this.text();
    this.text.set(text);
    this.country.set(country.code);
    this.close();
    if (isTyped) this.report();
  }

  protected close(): void {
    this.isOpen.set(false);
    this.field().focus();
  }

  protected escape(event: Event): void {
    if (!this.isOpen()) return;
    event.stopPropagation(); // a dialog around the list stays open
    this.close();
  }

  /** The list gives way as soon as something else is used. */
  protected leaveFor(other: EventTarget | null): void {
    // A tap on a button takes the focus nowhere in some browsers.
    if (other instanceof Node && !this.element.contains(other)) this.isOpen.set(false);
  }

  private report(): void {
    const phone = this.phone();
    this.told = phone?.e164Number ?? null;
    this.validityChange.emit(!!phone);
    this.valueChange.emit(phone);
  }
}
