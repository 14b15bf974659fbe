import { type Page } from '@playwright/test';

import { signIn } from './support/customer';
import { Platform } from './support/platform';
import { expect, test } from './support/test';

const modes = (page: Page) => page.getByRole('group', { name: 'Angebote' });
const openRides = (page: Page) => modes(page).getByRole('button', { name: 'Rufbus' }).click();

async function chooseStop(page: Page, as: 'Startort' | 'Zielort') {
  await page.getByRole('button', { name: 'Karte als Liste' }).click();
  const list = page.getByRole('dialog', { name: 'Auf der Karte' });
  const stop = list.getByRole('button').filter({ hasText: 'On-Demand-Halt' }).first();
  const name = (await stop.innerText()).split('\n')[0];
  await stop.click();
  await page.getByRole('button', { name: as, exact: true }).click();
  return name;
}

test(
  'a stop becomes the start of a ride, until another area or another mode is chosen',
  { tag: '@everything' },
  async ({ page }) => {
    await page.goto('#/home');
    await openRides(page);
    const sheet = page.locator('app-zen-on-demand-body');
    await expect(sheet).toContainText('Fahrten kannst du hier noch nicht buchen.');
    const start = sheet.locator('app-additional-information');
    await expect(start).toContainText(await chooseStop(page, 'Startort'));
    await sheet.getByRole('button', { name: 'Steinau und Hohenfeld' }).click();
    await expect(start).toHaveCount(0);

    await chooseStop(page, 'Startort');
    await modes(page).getByRole('button', { name: 'Leihräder' }).click();
    await openRides(page);
    await expect(sheet).toContainText('Bediengebiet');
    await expect(start).toHaveCount(0);
  },
);

test(
  'a customer sees when his bus comes and where it is, and nobody asks after he has left',
  { tag: '@everything' },
  async ({ page }) => {
    const platform = new Platform(page);
    await platform.bookRide(5);
    await page.clock.install();
    await signIn(page);
    await openRides(page);
    await expect(page.getByText('Zugangscode')).toBeVisible();
    const asked = () => platform.requests('GET', '/location').then(({ length }) => length);
    await expect.poll(asked).toBeGreaterThan(0);

    await modes(page).getByRole('button', { name: 'Leihräder' }).click();
    await expect(page.getByText('Zugangscode')).toHaveCount(0);
    const before = await asked();
    await page.clock.runFor(22_000); // two rounds more than the bus is asked for
    expect(await asked()).toBe(before);
  },
);
