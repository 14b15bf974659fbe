type FieldName<Text extends string> = Text extends `${infer First} ${infer Rest}`
  ? FieldName<First> | FieldName<Rest>
  : Text extends `${infer Name}:${string}`
    ? Name
    : Text;

type KeyOf<T> = T extends unknown ? keyof T & string : never;

/** The fields that are missing in the text, or that `T` doesn't have. */
type Difference<T, Text extends string> =
  Exclude<KeyOf<T>, FieldName<Text>> | Exclude<FieldName<Text>, KeyOf<T>>;

/**
 * Lists the fields of a record of the app, as in `fields<Ride>()('id from:Location to:Location')`. The compiler
 * names those that are missing or unknown.
 */
export const fields =
  <T>() =>
  <const Texts extends readonly string[]>(
    ...texts: Difference<T, Texts[number]> extends never
      ? Texts
      : `missing or unknown: ${Difference<T, Texts[number]>}`[]
  ): string =>
    texts.join(' ');
