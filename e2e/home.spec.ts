import { Platform } from './support/platform';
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

test('back from a stop leads to the same place in the list', async ({ page }) => {
  await page.goto('#/home');
  await page.getByRole('button', { name: 'Bus und Bahn' }).click();
  const stops = page.locator('app-zen-public-transport-body > .stop');
  const stop = stops.nth(5);
  // Each has its departures when it comes into view.
  for (const place of [1, 2, 3, 4, 5]) {
    await stops.nth(place).evaluate((one) => one.scrollIntoView());
    await expect(stops.nth(place).locator('.rows')).toBeVisible();
  }
  const before = await stop.evaluate((one: HTMLElement) => {
    const { top } = one.getBoundingClientRect();
    one.click();
    return top;
  });
  await expect(stops).toHaveCount(0);
  await page.getByRole('button', { name: 'Zurück' }).click();
  // Rows out of view have a height that is guessed.
  const moved = async () => Math.abs(((await stop.boundingBox())?.y ?? 0) - before);
  await expect.poll(moved).toBeLessThan(8);
});

test('a bike station tells what is there, and leads to one of its bikes', async ({ page }) => {
  // In the evening the bikes are elsewhere.
  await new Platform(page).setClock('2026-12-22T12:00:00+01:00');
  await page.goto('#/home');
  await page
    .getByRole('group', { name: 'Angebote' })
    .getByRole('button', { name: 'Leihräder' })
    .click();
  await page.getByRole('button', { name: 'Karte als Liste' }).click();
  const stations = page.getByRole('dialog', { name: 'Auf der Karte' });
  await stations.getByRole('button').filter({ hasText: 'Bike-Sharing-Station' }).first().click();

  const sheet = page.locator('app-bottom-sheet');
  const bikes = sheet.getByText(/Fahrr(ad|äder) verfügbar/).filter({ visible: true });
  await expect(bikes).toHaveCount(1);
  const bike = sheet.getByRole('button', { name: /Rad RADURA/ }).first();
  const [, name] = /(\d+)/.exec(await bike.innerText())!;
  await bike.click();
  await expect(sheet.getByRole('heading', { name })).toBeVisible();
});

test('who hides a provider sees at the filter how many are hidden, also after a reload', async ({
  page,
}) => {
  await page.goto('#/home');
  await page.getByRole('button', { name: 'E-Scooter' }).click();
  const filter = page.getByRole('button', { name: 'Kartenfilter' });
  await filter.click();
  const screen = page.getByRole('dialog', { name: 'Kartenfilter' });
  await screen.getByRole('button', { name: 'VOI' }).click();
  await screen.getByRole('button', { name: 'Speichern', exact: true }).click();
  await expect(filter).toHaveText('1');
  await page.reload();
  await expect(filter).toHaveText('1');
});

test('a link opens a vehicle, and closing it leads back to where the link was', async ({
  page,
}) => {
  const platform = new Platform(page);
  const vehicle = { id: '7', name: 'Kolibri 4821', providerName: 'TIER', type: 'SCOOTER' };
  const body = { ...vehicle, latitude: 51.615, longitude: 10.945 };
  await platform.trouble({ path: 'freefloating/vehicle/TIER/7', body });
  const link = '#/home?vehicleProvider=TIER&vehicleId=7&vehicleType=SCOOTER';
  // It may start the app: then there is nothing to go back to.
  await page.goto(link);
  await expect(page.getByRole('heading', { name: 'Kolibri 4821' })).toBeVisible();
  await page.getByRole('button', { name: 'Zurück' }).click();
  await expect(page.getByRole('group', { name: 'Angebote' })).toBeVisible();

  await page.goto('#/favorites');
  await expect(page.getByRole('heading', { name: 'Lieblingsorte' })).toBeVisible();
  await page.goto(link);
  await expect(page.getByRole('heading', { name: 'Kolibri 4821' })).toBeVisible();
  await page.getByRole('button', { name: 'Zurück' }).click();
  await expect(page).toHaveURL(/#\/favorites/);

  await page.goto('#/home?vehicleProvider=TIER&vehicleId=gone&vehicleType=SCOOTER');
  await expect(page.getByRole('dialog')).toContainText('Das Fahrzeug wurde nicht gefunden.');
});

test('the sheet leaves the map its half, also when the phone is turned, but always shows its modes', async ({
  page,
}) => {
  const shown = () =>
    page.locator('#bottom-sheet').evaluate((sheet) => {
      const home = document.querySelector('app-home')!;
      return home.getBoundingClientRect().bottom - sheet.getBoundingClientRect().top;
    });
  await page.setViewportSize({ width: 360, height: 600 });
  await page.goto('#/home');
  const modes = 140;
  for (const [width, height] of [
    [360, 600],
    [600, 460],
    [600, 360],
  ]) {
    await page.setViewportSize({ width, height });
    const home = (await page.locator('app-home').boundingBox())!.height;
    await expect.poll(shown).toBeCloseTo(Math.max((home - 66) / 2, modes), 0);
  }
});

test('stops that nobody can name are not told as none', async ({ page }) => {
  const platform = new Platform(page);
  await platform.trouble({ path: 'areainformation?', status: 500 });
  await page.goto('#/home');
  const sheet = page.locator('app-bottom-sheet');
  await expect(sheet.getByRole('alert')).toContainText('konnten nicht geladen werden');
  await platform.endTroubles();
  await sheet.getByRole('button', { name: 'Erneut versuchen' }).click();
  await expect(sheet.getByText(/min entfernt/).first()).toBeVisible();
});
