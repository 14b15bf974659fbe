/** What is heard: the buttons' names, and what follows the number when it is 1 or another one. */
export interface CounterScreenReaderConfig {
  readonly adding: string;
  readonly removing: string;
  readonly text: string;
  readonly textPlural: string;
  /** `text` says the number itself, as in "Ein Kind". */
  readonly saysOne?: boolean;
}

/** An absent bound doesn't limit. */
export interface CounterConfig {
  readonly value: number;
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
  readonly disabled?: boolean;
  readonly srConfig?: CounterScreenReaderConfig;
}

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
  /** For an option without a number 1 when it is chosen, otherwise 0. */
  readonly count: number;
  readonly text: string;
  readonly subText?: string;
  /** A drawing that the build brings along, or the address of an image. */
  readonly icon?: { readonly svg?: string; readonly path?: string };
  readonly disabled?: boolean;
  readonly counterConfig?: Omit<CounterConfig, 'value'>;
}
