import { signIn } from './support/customer';
import { Platform } from './support/platform';
import { expect, test } from './support/test';

test(
  'the use of the app is counted from the consent on, and no longer than that',
  { tag: '@everything' },
  async ({ page }) => {
    const platform = new Platform(page);
    const counted = async () =>
      (await platform.requests('POST', '/matomo/events'))
        .map(({ body }) => body as { operation: string; values: unknown[] })
        .filter(({ operation }) => operation === 'trackPageView')
        .map(({ values }) => values[0]);
    await signIn(page);
    await page.getByRole('link', { name: 'Verbindung' }).click();
    await platform.changeSettings({ MATOMO_OPT_IN_DIALOG_TIMER_IN_MILLISECONDS: '100' });
    await page.reload();
    const question = page.getByRole('dialog', { name: 'Tracking' });
    await expect(question).toBeVisible();
    expect(await counted()).toEqual([]);
    await question.getByRole('button', { name: 'Ja' }).click();
    await page.getByRole('link', { name: 'Karte' }).click();
    await expect.poll(counted).toContain('Karte');
  },
);
