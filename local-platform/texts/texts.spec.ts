import { readFileSync } from 'node:fs';

const table = (language: string) =>
  JSON.parse(readFileSync(new URL(`${language}.json`, import.meta.url), 'utf8')) as Record<
    string,
    string
  >;
const PLACES = /\[\[\d\]\]|\{\{\d\}\}/g;

/** What of a text must be the same in every language. */
const marks = (texts: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(texts).map(([key, text]) => [key, text && (text.match(PLACES) ?? []).sort()]),
  );

it.each(['nl', 'fr'])(
  '%s has every text that English has, with the same places to fill',
  (other) => {
    expect(marks(table(other))).toEqual(marks(table('en')));
  },
);
