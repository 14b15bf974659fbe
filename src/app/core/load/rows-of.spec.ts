import { rowsOf } from './rows-of';

it.each([
  [null, []],
  [
    [1, null, 2],
    [1, 2],
  ],
])('the list %j has the rows %j', (answer, rows) => {
  expect(rowsOf(answer)).toEqual(rows);
});

it('what is no list does not read as an empty one', () => {
  expect(() => rowsOf({} as unknown as null)).toThrow();
});
