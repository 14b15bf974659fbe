import { EMIL, fillInLogin } from './support/customer';
import { Platform } from './support/platform';
import { expect, test } from './support/test';

test('new terms count as accepted only when somebody has accepted them', async ({ page }) => {
  const platform = new Platform(page);
  const terms = page.getByRole('dialog', { name: 'Aktualisierung unserer Datenschutzrichtlinie' });
  await page.goto('#/home');
  await page.goto('#/login');
  await fillInLogin(page, EMIL);
  await expect(terms).toBeVisible();
  await page.goBack();
  await expect(terms).toBeHidden();

  await page.reload();
  await expect(terms).toBeVisible();
  expect(await platform.requests('PUT', 'auth/')).toHaveLength(0);

  await terms.getByRole('button', { name: 'Ok' }).click();
  await page
    .getByRole('dialog', { name: 'Newsletter' })
    .getByRole('button', { name: 'Ja' })
    .click();
  await expect
    .poll(async () => (await platform.requests('PUT', 'auth/')).map(({ path }) => path))
    .toEqual(['/corvane/rest/auth/acceptTerms', '/corvane/rest/auth/newsletter']);
});
