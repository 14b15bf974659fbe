/** Fields that have new values in later versions of the platform. */
const GROWING = [
  'status',
  'mobilityType',
  'placeType',
  'modalType',
  'paymentType',
  'visibility',
  'bookingMethod',
  'type',
];
const FULL_MINUTE = /^\d{4}-\d\d-\d\dT\d\d:\d\d:00$/;

type Row = Readonly<Record<string, unknown>>;
const isRow = (value: unknown): value is Row =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
/** Whether all values have the same type, such as amounts by their kind. A new field would be one more of them. */
const isMap = (row: Row) => new Set(Object.values(row).map((one) => typeof one)).size < 2;

/**
 * Returns a response as another version of the platform may send it: without the fields that are null and the
 * seconds that are zero, with an additional field, with the ids of places and favourites as text, and with an
 * unknown value in the last row of a list.
 */
export function makeUntidy(value: unknown): unknown {
  if (typeof value === 'string') return FULL_MINUTE.test(value) ? value.slice(0, -3) : value;
  if (Array.isArray(value)) {
    const rows = value.map(makeUntidy);
    return rows.length > 1 ? [...rows.slice(0, -1), withNewValue(rows.at(-1))] : rows;
  }
  if (!isRow(value)) return value;
  const known = Object.entries(value).filter(([, content]) => content !== null);
  const row: Row = Object.fromEntries(known.map(([name, content]) => [name, makeUntidy(content)]));
  if (isMap(row)) return row;
  const hasTextId = typeof row['id'] === 'number' && ('placeType' in row || 'content' in row);
  return { ...row, ...(hasTextId && { id: String(row['id']) }), addedLater: 'addedLater' };
}

function withNewValue(row: unknown): unknown {
  if (!isRow(row) || 'content' in row) return row; // favourites are requested by type
  const name = GROWING.find((one) => typeof row[one] === 'string');
  return name ? { ...row, [name]: 'ADDED_LATER' } : row;
}
