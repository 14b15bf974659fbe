import { expect, test as base } from '@playwright/test';

export { expect };

/** Each test has a platform of its own, and fails when the app throws where nobody catches. */
export const test = base.extend<{ world: string; town: boolean; invited: boolean }>({
  /** Whether the map shows the town. Drawing it takes longer than all the rest of a walk. */
  town: [false, { option: true }],

  /** False: the phone's home screen has yet to invite to the mobility tracking. */
  invited: [true, { option: true }],

  world: async ({}, use, { testId, retry, repeatEachIndex }) => {
    await use(`${testId}-${retry}-${repeatEachIndex}`);
  },

  context: async ({ context, world, town, invited, baseURL }, use) => {
    if (invited) {
      await context.addInitScript(() => {
        const isApp = location.protocol === 'http:' && top === self;
        if (isApp) localStorage.setItem('CV-APP_V2_PENDO/USER_HAS_SEEN_CA_INTRODUCTION', 'true');
      });
    }
    await context.addCookies([
      { name: 'pendo-state', value: world, url: new URL(baseURL!).origin },
    ]);
    // The platform of a running "npm start" remembers the walks before this one.
    await context.request.post('/platform/reset');
    await context.request.put('/platform/settings', { data: { BLANK_MAP: String(!town) } });
    const uncaught: string[] = [];
    context.on('weberror', (event) => uncaught.push(String(event.error().stack)));
    // Once the app runs, the framework takes such errors and writes them down like the first. The
    // second is something that a web server's headers forbid the app.
    context.on('console', (message) => {
      if (message.type() === 'error' && /^ERROR|Content Security Policy/.test(message.text())) {
        uncaught.push(message.text());
      }
    });
    await use(context);
    expect(uncaught, 'errors that nobody caught').toEqual([]);
  },
});
