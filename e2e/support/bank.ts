import type { FrameLocator, Page } from '@playwright/test';

/** From the notice about the bank to its page: a window, or on the phone one within the app. */
export async function goToBank(page: Page): Promise<Page | FrameLocator> {
  const goOn = page.getByRole('dialog').getByRole('button', { name: 'Weiter' });
  if (page.url().includes('/phone/')) {
    await goOn.click();
    return page.frameLocator('iframe[title=Browser]');
  }
  const [bank] = await Promise.all([page.waitForEvent('popup'), goOn.click()]);
  await tellFocus(page, false);
  return bank;
}

/** The app behind the bank's window has no focus, but in this browser every page believes to have it. */
const tellFocus = (page: Page, hasFocus: boolean) =>
  page.evaluate((answer) => void (document.hasFocus = () => answer), hasFocus);

/** Closes the bank's page without an answer to its question. */
export async function leaveBank(page: Page, bank: Page | FrameLocator): Promise<void> {
  await bank.getByRole('link', { name: 'Bestätigen' }).waitFor();
  if (!('close' in bank)) return page.getByRole('button', { name: 'Schließen' }).click();
  await tellFocus(page, true);
  await bank.close();
}

/** Says yes at the bank: the order goes on. */
export async function agreeAtBank(page: Page): Promise<void> {
  const bank = await goToBank(page);
  await bank.getByRole('link', { name: 'Bestätigen' }).click();
}
