import type { FrameLocator, Page } from '@playwright/test';

/** From the notice about it to the bank's page: a window, or on the phone one within the app. */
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

/** Here every page believes to have the focus; the app behind the bank's window has none. */
const tellFocus = (page: Page, hasFocus: boolean) =>
  page.evaluate((answer) => void (document.hasFocus = () => answer), hasFocus);

/** Without an answer to its question. */
export async function leaveBank(page: Page, bank: Page | FrameLocator): Promise<void> {
  await bank.getByRole('link', { name: 'Bestätigen' }).waitFor();
  if (!('close' in bank)) return page.getByRole('button', { name: 'Schließen' }).click();
  await tellFocus(page, true);
  await bank.close();
}

/** Whatever was booked goes on. */
export async function agreeAtBank(page: Page): Promise<void> {
  const bank = await goToBank(page);
  await bank.getByRole('link', { name: 'Bestätigen' }).click();
}
