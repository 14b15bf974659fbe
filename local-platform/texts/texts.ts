import { readdirSync, readFileSync } from 'node:fs';

import type { Language } from '../../src/app/core/text/language';

/** A text by its key, in each language; German only where it differs from the app's own. */
export type Texts = Record<string, Partial<Record<Language, string>>>;

const folder = new URL('./', import.meta.url);

/** One table an area. They are read anew each time, so that a text can be changed while one looks. */
export const textFiles = (): Texts[] =>
  readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .map((name) => JSON.parse(readFileSync(new URL(name, folder), 'utf8')) as Texts);

/** Empty for a language that nobody has translated the app into. */
export function textTable(language: string): Record<string, string> {
  const table: Record<string, string> = {};
  for (const texts of textFiles()) {
    for (const [key, text] of Object.entries(texts)) {
      const own = text[language as Language];
      if (own !== undefined) table[key] = own;
    }
  }
  return table;
}
