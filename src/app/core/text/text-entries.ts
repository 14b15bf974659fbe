/** A paragraph that the operator has written about one place. */
export interface TextEntry {
  readonly title: string;
  readonly text: string;
}

/** What stands in a text of the operator's table that is a list; null where that can't be read. */
export function entriesIn(text: string): readonly TextEntry[] | null {
  try {
    const { data } = JSON.parse(text) as { data?: unknown };
    return Array.isArray(data) ? (data as TextEntry[]).filter(Boolean) : [];
  } catch {
    return null; // a slip of the operator's loses this text only
  }
}

/** How the name of a place stands in the keys of such texts. */
export const keyOfPlace = (name: string): string => name.replaceAll(' ', '_').toUpperCase();
