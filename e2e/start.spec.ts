import { expect, test } from './support/test';

test('the app opens and says its name', async ({ page }) => {
  await page.goto('');
  await expect(page).toHaveTitle(/Pendo/);
  await expect(page.getByRole('navigation')).toBeVisible();
});
