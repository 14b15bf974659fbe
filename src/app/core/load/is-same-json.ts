/** Whether two values are the same as JSON, so that nothing has to be rendered or moved again. */
export const isSameJson = (one: unknown, other: unknown): boolean =>
  JSON.stringify(one ?? null) === JSON.stringify(other ?? null);
