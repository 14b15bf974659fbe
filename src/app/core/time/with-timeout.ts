/** Thrown if work takes too long. It may still finish. */
export class TookTooLong extends Error {
  constructor(work = 'work') {
    super(`${work} took too long`);
  }
}

/** Rejects with `TookTooLong` if the work isn't done in time. */
export function withTimeout<T>(work: Promise<T>, milliseconds: number): Promise<T> {
  const timeout = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new TookTooLong()), milliseconds),
  );
  return Promise.race([work, timeout]);
}
