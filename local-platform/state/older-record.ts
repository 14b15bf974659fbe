import { createRandom } from '../town/random.ts';

/**
 * Returns a record as the platform wrote it years ago, without some of the fields that today's records have.
 * Which ones are missing depends on the `seed`. All fields in `kept` are there.
 */
export function olderRecord<T extends object>(
  record: T,
  kept: readonly (keyof T)[],
  seed: number,
): T {
  const random = createRandom(seed);
  const fields = Object.entries(record).filter(
    ([name]) => kept.includes(name as keyof T) || random() < 0.6,
  );
  return Object.fromEntries(fields) as T;
}
