/** An empty answer, or a row without anything, leaves the others: for what is only read, not for what was paid. */
export function rowsOf<T>(answer: readonly (T | null)[] | null): readonly T[] {
  return Array.isArray(answer) ? answer.filter((row) => !!row) : [];
}
