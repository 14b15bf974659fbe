import { AxeBuilder } from '@axe-core/playwright';
import type { Page } from '@playwright/test';

/** What a machine finds wrong on the page or in a part of it, one line a rule. */
export async function faults(page: Page, part?: string): Promise<string[]> {
  // No frames of others here: without this, each look would open a second page to put them together.
  const axe = new AxeBuilder({ page }).setLegacyMode();
  const { violations } = await (part ? axe.include(part) : axe).analyze();
  return violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`);
}
