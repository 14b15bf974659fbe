import { expect, test as base } from '@playwright/test';

export { expect };

/** Each test has a platform of its own, and fails when the app throws where nobody catches. */
export const test = base.extend<{ world: string }>({
  world: async ({}, use, { testId, retry, repeatEachIndex }) => {
    await use(`${testId}-${retry}-${repeatEachIndex}`);
  },

  context: async ({ context, world, baseURL }, use) => {
    await context.addCookies([
      { name: 'pendo-state', value: world, url: new URL(baseURL!).origin },
    ]);
    const uncaught: string[] = [];
    context.on('weberror', (event) => {
      const error = event.error();
      uncaught.push(error.stack ?? error.message);
    });
    await use(context);
    expect(uncaught, 'errors that nobody caught').toEqual([]);
  },
});
