/** What is no list has no rows, and an empty row leaves the others. Not for what a customer has paid for. */
export function rowsOf<T>(answer: readonly (T | null)[] | null): readonly T[] {
  const rows: readonly (T | null)[] = Array.isArray(answer) ? answer : [];
  return rows.filter((row): row is T => !!row);
}
