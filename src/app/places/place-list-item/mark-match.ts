export interface MarkedText {
  readonly before: string;
  readonly match: string;
  readonly after: string;
}

const fold = (text: string) => text.replaceAll('ß', 'ss').toLocaleLowerCase();

/**
 * The first place in `text` where `term` stands, whatever its case; "ss" finds "ß" as well, and
 * "Mühlenstr." the beginning of what it stands for.
 */
export function markMatch(text: string, term: string): MarkedText {
  // One letter may become two: each folded one remembers where it came from.
  const letters = [...text].flatMap((letter, index) =>
    [...fold(letter)].map((folded) => ({ folded, index })),
  );
  const wanted = [...fold(term.replace(/\.$/, ''))];
  const start = wanted.length
    ? letters.findIndex((_, from) =>
        wanted.every((letter, n) => letters[from + n]?.folded === letter),
      )
    : -1;
  if (start < 0) return { before: text, match: '', after: '' };
  const [first, last] = [letters[start].index, letters[start + wanted.length - 1].index];
  const all = [...text];
  return {
    before: all.slice(0, first).join(''),
    match: all.slice(first, last + 1).join(''),
    after: all.slice(last + 1).join(''),
  };
}
