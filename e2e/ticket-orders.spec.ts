import type { Page } from '@playwright/test';

import type { TicketListResponse } from '../src/app/backend/tickets/ticket.ts';
import { fillInLogin, JANA, PASSWORD, signIn } from './support/customer';
import { Platform } from './support/platform';
import { expect, test } from './support/test';

const LOTTE = 'lotte.sommer@beispiel.de';

/** What the platform knows of this customer's day tickets: the truth behind all that a screen tells. */
async function dayTickets(page: Page, username = LOTTE): Promise<number> {
  const data = { username, password: PASSWORD, tenant: 'Wendra' };
  const { token } = (await (await page.request.post('/corvane/rest/auth', { data })).json()) as {
    token: string;
  };
  const answer = await page.request.get('/corvane/rest/tickets?mode=RECENT', {
    headers: { 'X-CV-AUTH-HEADER': token },
  });
  const { dtos } = (await answer.json()) as TicketListResponse;
  return dtos!.filter(({ name }) => name === 'Tagesticket').length;
}

test.describe('one tap buys one ticket', { tag: '@everything' }, () => {
  const open = async (page: Page, username = LOTTE) => {
    await signIn(page, username);
    await page.goto('#/showcase/tickets');
    return {
      platform: new Platform(page),
      buy: page.getByRole('button', { name: 'Tagesticket kaufen' }),
      dialog: page.getByRole('dialog'),
    };
  };

  test('also with a double tap, and when its answer is lost', async ({ page }) => {
    const { platform, buy, dialog } = await open(page);
    await buy.dblclick();
    await expect(page.getByText('"bought"')).toBeVisible();
    expect(await dayTickets(page)).toBe(1);

    await platform.trouble({ path: 'tickets/buy', cut: 'after', times: 3 });
    await buy.click();
    await dialog.filter({ hasText: 'bereits gekauft' }).getByRole('button').click();
    await expect(page.getByText('"lookAtTickets"')).toBeVisible();
    await platform.endTroubles();
    await buy.click();
    await dialog.filter({ hasText: 'kein weiteres' }).getByRole('button').click();
    expect(await dayTickets(page)).toBe(2);
  });

  test('after a new login in the middle, and for the price that was shown', async ({ page }) => {
    const { platform, buy, dialog } = await open(page);
    await platform.expireSessions();
    await buy.click();
    await fillInLogin(page, LOTTE);
    await expect(page.getByText('"bought"')).toBeVisible();
    expect(await dayTickets(page)).toBe(1);

    await platform.changeTicketPrice('Tagesticket', 8);
    await buy.click();
    await dialog
      .filter({ hasText: /8,00\s€/ })
      .getByRole('button')
      .click();
    expect(await dayTickets(page)).toBe(1);
  });

  test('once the bank has agreed', async ({ page }) => {
    const { buy, dialog } = await open(page, JANA);
    await buy.click();
    const goOn = dialog.getByRole('button', { name: 'Weiter' });
    const [bank] = await Promise.all([page.waitForEvent('popup'), goOn.click()]);
    await bank.getByRole('link', { name: 'Bestätigen' }).click();
    await expect(page).toHaveURL(/#\/ticketshop/);
    await expect.poll(() => dayTickets(page, JANA)).toBe(1);
  });
});
