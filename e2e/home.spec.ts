import { expect, test } from './support/test';

test('the map and its sheet go together: a stop shows its departures, back shows everything', async ({
  page,
}) => {
  await page.goto('#/home');
  const modes = page.getByRole('group', { name: 'Angebote' });
  await modes.getByRole('button', { name: 'Parken' }).click();
  await page.getByRole('button', { name: 'Karte als Liste' }).click();
  const parks = page.getByRole('dialog', { name: 'Auf der Karte' });
  await expect(parks.getByRole('listitem').first()).toContainText(/Parkhaus|Parkplatz/);
  await page.keyboard.press('Escape');

  await modes.getByRole('button', { name: 'Bus und Bahn' }).click();
  await page.getByRole('button', { name: 'Karte als Liste' }).click();
  const stops = page.getByRole('dialog', { name: 'Auf der Karte' });
  const stop = stops.getByRole('button').filter({ hasText: 'Bushaltestelle' }).first();
  const name = (await stop.innerText()).split('\n')[0];
  await stop.click();
  await expect(page.locator('app-bottom-sheet').getByText(name)).toBeVisible();
  await expect(modes).toBeHidden();

  // Who looks at another page comes back to the same view.
  await page.getByRole('link', { name: 'Account' }).first().click();
  await expect(page).toHaveURL(/account/);
  await page.goBack();
  await expect(page.locator('app-bottom-sheet').getByText(name)).toBeVisible();
  await page.getByRole('button', { name: 'Ort abwählen' }).click();
  await expect(modes).toBeVisible();
});
