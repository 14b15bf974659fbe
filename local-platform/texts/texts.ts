import { readdirSync, readFileSync } from 'node:fs';

export const LANGUAGES = ['de', 'en', 'nl', 'fr'] as const;
export type Language = (typeof LANGUAGES)[number];
/** A text by its key, in each language; German only where it differs from the app's own. */
export type Texts = Record<string, Partial<Record<Language, string>>>;

const folder = new URL('./', import.meta.url);

/** One table an area. They are read anew each time, so that a text can be changed while one looks. */
export const textFiles = (): Texts[] =>
  readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .map((name) => JSON.parse(readFileSync(new URL(name, folder), 'utf8')) as Texts);

export function textTable(language: Language): Record<string, string> {
  const table: Record<string, string> = {};
  for (const texts of textFiles()) {
    for (const [key, text] of Object.entries(texts)) {
      const own = text[language];
      if (own !== undefined) table[key] = own;
    }
  }
  return table;
}
