import { faults } from './support/accessibility';
import { expect, test } from './support/test';

test(
  'every control can be reached by all and fits large text',
  { tag: '@everything' },
  async ({ page }) => {
    await page.goto('#/showcase');
    const entries = page.locator('.rows a');
    await expect(entries.first()).toBeVisible();
    let former = 'Showcase';
    for (const name of await entries.allTextContents()) {
      await page.goto(`#/showcase/${name.trim()}`);
      const headings = () => page.locator('h1').allTextContents();
      await expect
        .poll(async () => (await headings()).filter((text) => text !== former).length)
        .toBe(1);
      await expect.poll(headings).toHaveLength(1);
      [former] = await headings();
      expect.soft(await faults(page), name).toEqual([]);

      const hidden = await page.evaluate(() => {
        document.documentElement.style.fontSize = '200%';
        const { scrollWidth, clientWidth } = document.documentElement;
        document.documentElement.style.fontSize = '';
        return scrollWidth - clientWidth;
      });
      expect.soft(hidden, `${name}: beyond the edge with text at 200 %`).toBe(0);
    }
  },
);
