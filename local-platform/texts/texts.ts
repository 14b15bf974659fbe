import { readdirSync, readFileSync } from 'node:fs';

import type { Language } from '../../src/app/core/text/language';
import { subscriptionNames } from '../tickets/offers.ts';
import { fleetProviders } from '../town/places/fleet.ts';

/** A text by its key, in each language; German only where it differs from the app's own. */
export type Texts = Record<string, Partial<Record<Language, string>>>;

const folder = new URL('./', import.meta.url);

/** One table an area. They are read anew each time, so that a text can be changed while one looks. */
export const textFiles = (): Texts[] =>
  readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .map((name) => JSON.parse(readFileSync(new URL(name, folder), 'utf8')) as Texts);

/** What the app puts into keys: a text for all of them has "[PROVIDER]" or "[TICKET]" in its place. */
const names: Readonly<Record<string, () => readonly string[]>> = {
  '[PROVIDER]': () => fleetProviders,
  '[TICKET]': subscriptionNames,
};
/** Some keys have the name in capitals, some in small letters. */
const spellings = (name: string) => [name, name.toUpperCase(), name.toLowerCase()];

/** Empty for a language that nobody has translated the app into. */
export function textTable(language: string): Record<string, string> {
  const [own, forAll]: Record<string, string>[] = [{}, {}];
  for (const [key, texts] of textFiles().flatMap((file) => Object.entries(file))) {
    const text = texts[language as Language];
    if (text === undefined) continue;
    const mark = /\[.+\]/.exec(key)?.[0];
    if (!mark) own[key] = text;
    else
      for (const name of names[mark]().flatMap(spellings)) forAll[key.replace(mark, name)] = text;
  }
  return { ...forAll, ...own };
}
