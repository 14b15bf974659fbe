import { textFiles } from './texts.ts';

const PLACES = /\[\[\d\]\]|\{\{\d\}\}/g;

it('has each text in English, Dutch and French, with the same places to fill, and once', () => {
  const entries = textFiles().flatMap((texts) => Object.entries(texts));
  const faulty = entries
    // Settings that travel as texts stand in the German table only.
    .filter(([, { en, nl, fr }]) => [en, nl, fr].some((text) => text !== undefined))
    .filter(([, { en, nl, fr }]) => {
      const places = [en, nl, fr].map((text) => text && (text.match(PLACES) ?? []).sort().join());
      return places.some((marks) => marks === undefined || marks !== places[0]);
    });
  expect(faulty.map(([key]) => key)).toEqual([]);

  const keys = entries.map(([key]) => key);
  expect(keys.filter((key, index) => keys.indexOf(key) !== index)).toEqual([]);
});
