/** A new answer mostly says what is known: only what has changed is a new record, and drawn anew. */
export function withKnownRecords<T>(fresh: readonly T[], former: readonly T[]): readonly T[] {
  const known = new Map(former.map((one) => [JSON.stringify(one), one]));
  return fresh.map((one) => known.get(JSON.stringify(one)) ?? one);
}
