export interface MarkedText {
  readonly before: string;
  readonly match: string;
  readonly after: string;
}

/** The same on every phone: a Turkish one makes another letter of "I". */
const fold = (text: string) => text.replaceAll('ß', 'ss').toLowerCase();

/** As typed, or as people shorten it: "Mühlenstr. 5" has found "Mühlenstraße 5". */
const spellings = (term: string) => [
  term,
  term.replace(/\.$/, ''),
  term.replace(/str\.? /i, 'straße '),
];

/** The first place in `text` where `term` stands, whatever its case; "ss" finds "ß" as well. */
export function markMatch(text: string, term: string): MarkedText {
  // One letter may become two: each folded one remembers where it came from.
  const letters = [...text].flatMap((letter, index) =>
    [...fold(letter)].map((folded) => ({ folded, index })),
  );
  const startOf = (wanted: readonly string[]) =>
    letters.findIndex((_, from) =>
      wanted.every((letter, n) => letters[from + n]?.folded === letter),
    );
  const wanted = spellings(term)
    .map((spelling) => [...fold(spelling)])
    .find((one) => one.length && startOf(one) >= 0);
  if (!wanted) return { before: text, match: '', after: '' };
  const start = startOf(wanted);
  const [first, last] = [letters[start].index, letters[start + wanted.length - 1].index];
  const all = [...text];
  return {
    before: all.slice(0, first).join(''),
    match: all.slice(first, last + 1).join(''),
    after: all.slice(last + 1).join(''),
  };
}
