/** Reuses the previous record if the new one is the same, so that only changed records are rendered again. */
export function reuseRecords<T>(latest: readonly T[], previous: readonly T[]): readonly T[] {
  const byJson = new Map(previous.map((one) => [JSON.stringify(one), one]));
  return latest.map((one) => byJson.get(JSON.stringify(one)) ?? one);
}
