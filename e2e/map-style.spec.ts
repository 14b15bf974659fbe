import { colorAt } from './support/color-at';
import { Platform } from './support/platform';
import { setStandby } from './support/standby';
import { expect, test } from './support/test';

const GROUND = { id: 'ground', type: 'background', paint: { 'background-color': '#ff0000' } };

test.describe('a map service that is newer than the app', () => {
  test.use({ mapDrawn: true });

  test('only loses what the app doesn’t know', async ({ page }) => {
    const unknown = ['hologram', ['get', 'height']];
    const paint = { ...GROUND.paint, 'background-glow': 1, 'background-glow-transition': {} };
    const cover = { ...GROUND, paint: { 'background-color': '#0000ff' } };
    const vector = { 'source-layer': 'land', source: 'town', type: 'fill' };
    await new Platform(page).addFault({
      path: '/map/style.json',
      status: 200,
      body: {
        version: 9,
        holograms: {},
        sources: {
          town: { type: 'vector', tiles: ['/map/tiles/{z}/{x}/{y}.pbf'], holograms: true },
          future: { type: 'hologram' },
        },
        terrain: { source: 'future' },
        layers: [
          { ...GROUND, paint, layout: { 'background-shape': 'round' }, holograms: true },
          { ...cover, id: 'type', type: 'hologram' },
          { ...cover, id: 'operator', paint: { 'background-color': ['case', true, unknown, ''] } },
          { ...vector, id: 'filter', filter: unknown },
          { ...vector, id: 'source', source: 'future' },
        ],
      },
    });
    await page.goto('#/home');
    await expect(page.getByRole('button', { name: 'Karte als Liste' })).toBeVisible();
    await expect.poll(() => colorAt(page, 300, 250)).toEqual([255, 0, 0]);
  });

  test('only loses labels that the app can’t write', async ({ baseURL, page }) => {
    const layer = { source: 'town', 'source-layer': 'stop' };
    const paint = { 'circle-color': '#ff0000', 'circle-radius': 500 };
    await new Platform(page).addFault({
      path: '/map/style.json',
      status: 200,
      body: {
        version: 8,
        sources: {
          town: {
            type: 'vector',
            tiles: [`${new URL(baseURL!).origin}/map/tiles/{z}/{x}/{y}.pbf`],
            maxzoom: 14,
          },
        },
        layers: [
          { ...layer, id: 'stops', type: 'circle', paint },
          { ...layer, id: 'names', type: 'symbol', layout: { 'text-field': ['hologram', 'A'] } },
        ],
      },
    });
    await page.goto('#/home');
    await expect.poll(() => colorAt(page, 300, 250)).toEqual([255, 0, 0]);
  });
});

test('a map with an unknown colour is drawn without it', async ({ page }) => {
  const paint = { 'background-color': 'color-mix(in srgb, red, blue)' };
  const body = { version: 8, sources: {}, layers: [{ ...GROUND, paint }] };
  await new Platform(page).addFault({ path: '/map/style.json', status: 200, body });
  await page.goto('#/home');
  const drawings = () => page.evaluate(() => performance.getEntriesByName('pendo:map-picture'));
  await expect.poll(drawings).toHaveLength(1);
});

test('an unusable map is reported, and everything else works', async ({ page }) => {
  const platform = new Platform(page);
  const body = { version: 8, sources: {}, layers: [GROUND, null] };
  await platform.addFault({ path: '/map/style.json', status: 200, body });
  await page.goto('#/home');
  const notice = page.getByRole('alert').filter({ hasText: 'Karte konnte nicht geladen werden' });
  await expect(notice).toBeVisible();
  await page.getByRole('button', { name: 'Steinweg' }).click();
  await expect(page.getByRole('button', { name: /^Linie .* Abfahrt/ }).first()).toBeVisible();

  // The app tries again after standby. Screen readers must not read the same notice each time.
  const shown = await notice.elementHandle();
  const retried = page.waitForResponse(/\/map\/style\.json/);
  await setStandby(page, true);
  await setStandby(page, false);
  await retried;
  expect(await shown.evaluate(({ isConnected }) => isConnected)).toBe(true);

  await platform.clearFaults();
  await notice.getByRole('button', { name: 'Erneut versuchen' }).click();
  await expect(notice).toBeHidden();
  await expect(page.getByRole('button', { name: 'Karte als Liste' })).toBeVisible();
});
