/**
 * No answer is an empty list, and an empty row leaves the others. Anything else isn't a list, and fails:
 * nobody may read that he has nothing.
 */
export function rowsOf<T>(answer: readonly (T | null)[] | null | undefined): T[] {
  return (answer ?? []).filter((row): row is T => !!row);
}
