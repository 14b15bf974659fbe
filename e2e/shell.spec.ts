import type { Database, Rows, Shell } from '../src/app/core/device/shell';
import { expect, test } from './support/test';

declare const shell: Shell;

test.describe("the phone's shell", { tag: '@phone' }, () => {
  test('keeps the order of its transactions, past a failed one and a restart', async ({ page }) => {
    const run = (statements: readonly [string, ...unknown[]][]) =>
      page.evaluate(async (all) => {
        const database = await new Promise<Database>((ok, fail) =>
          shell.database.open({ name: 'walk', location: 'default' }, ok, fail),
        );
        const ended: string[] = [];
        const answers = all.map(
          ([statement, ...values]) =>
            new Promise<Rows | string>((resolve) => {
              const end = (answer: Rows | string) => {
                ended.push(statement);
                resolve(answer);
              };
              database.execute(statement, values, end, (error) => end(String(error)));
            }),
        );
        const last = (await Promise.all(answers)).at(-1);
        return { last, inOrder: ended.join() === all.map(([statement]) => statement).join() };
      }, statements);

    const write = 'INSERT OR REPLACE INTO Notes (id, text) VALUES (?, ?)';
    const read = 'SELECT * FROM Notes';
    await page.goto('');
    await page.waitForFunction(() => 'shell' in window);
    const rows = [
      { id: 2, text: "it's" },
      { id: 1, text: 'new' },
    ];
    expect(
      await run([
        ['CREATE TABLE IF NOT EXISTS Notes (id PRIMARY KEY, text)'],
        [write, 1, 'old'],
        [write, 2, "it's"],
        ['SELECT * FROM Nowhere'],
        [write, 1, 'new'],
        [read],
      ]),
    ).toEqual({ last: rows, inOrder: true });
    await page.reload();
    await page.waitForFunction(() => 'shell' in window);
    expect(await run([[read]])).toEqual({ last: rows, inOrder: true });
  });
});
