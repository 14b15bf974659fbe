import { AxeBuilder } from '@axe-core/playwright';

import { expect, test } from './support/test';

test(
  'every control can be reached by all and fits large text',
  { tag: '@everything' },
  async ({ page }) => {
    test.slow();
    await page.goto('#/showcase');
    const entries = page.locator('.rows a');
    await expect(entries.first()).toBeVisible();
    for (const name of await entries.allTextContents()) {
      await page.goto(`#/showcase/${name.trim()}`);
      await expect(page.locator('h1')).not.toHaveText('Showcase');
      const { violations } = await new AxeBuilder({ page }).analyze();
      expect
        .soft(
          violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`),
          name,
        )
        .toEqual([]);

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
