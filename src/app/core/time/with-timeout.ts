/** Rejects if the work takes too long. */
export function withTimeout<T>(work: Promise<T>, milliseconds: number): Promise<T> {
  const timeout = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error('took too long')), milliseconds),
  );
  return Promise.race([work, timeout]);
}
