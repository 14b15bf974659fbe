/** Nothing, or a record without a field: neither is worth keeping. */
export function isEmptyRecord(value: object | null | undefined): boolean {
  return !value || Object.keys(value).length === 0;
}
