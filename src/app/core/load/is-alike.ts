/** A new answer that says the same is no reason to draw, move or build anything anew. */
export const isAlike = (one: unknown, other: unknown): boolean =>
  JSON.stringify(one ?? null) === JSON.stringify(other ?? null);
