/** Rejects if `work` takes longer than `milliseconds` milliseconds. */
export function withTimeout<T>(work: Promise<T>, milliseconds: number): Promise<T> {
  const timeout = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error('took too long')), milliseconds),
  );
  return Promise.race([work, timeout]);
}
