import type { Page } from '@playwright/test';

import { expect } from './test';

/** Checks the visible text and the labels for screen readers. */
export async function expectNoPlaceholders(page: Page) {
  const labels = await page
    .locator('[aria-label]')
    .evaluateAll((all) => all.map((e) => e.ariaLabel));
  const words = [await page.locator('body').innerText(), ...labels].join('\n');
  expect(words).not.toMatch(/.*\b(null|undefined|NaN|Invalid Date|ADDED_LATER|addedLater)\b.*/);
}
