import { fillInLogin, JANA, signIn } from './support/customer';
import { expect, test } from './support/test';

interface PendoShell {
  back(): void;
  network(isThere: boolean): void;
  readonly log: readonly { readonly what: string; readonly details: readonly unknown[] }[];
}
declare const pendoShell: PendoShell;

test.describe('on a phone', { tag: '@phone' }, () => {
  test('the back button closes a dialog that may be closed, else it goes back', async ({
    page,
  }) => {
    const back = () => page.evaluate(() => pendoShell.back());
    await page.goto('#/home');
    await page.getByRole('link', { name: 'Account' }).click();
    await page.getByRole('link', { name: 'Anmelden' }).click();
    await fillInLogin(page, JANA, 'falsch');
    const failure = page.getByRole('dialog', { name: 'Logindaten fehlerhaft' });
    await expect(failure).toBeVisible();
    await back();
    await expect(failure).toBeHidden();
    await expect(page).toHaveURL(/#\/login/);
    await back();
    await expect(page).toHaveURL(/#\/public-account/);

    await signIn(page);
    await page.getByRole('link', { name: 'Account' }).click();
    await page.getByRole('button', { name: 'Abmelden' }).click();
    const question = page.getByRole('dialog', { name: 'Abmelden' });
    await expect(question).toBeVisible();
    await back();
    await expect(question).toBeVisible();
  });

  test('a face is enough for the second login, also after a try without network', async ({
    page,
  }) => {
    await page.goto('?shell={"platform":"iOS"}#/login');
    await fillInLogin(page, JANA);
    await expect(page).toHaveURL(/#\/home/);
    await page.getByRole('link', { name: 'Account' }).click();
    await page.getByRole('button', { name: 'Abmelden' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Ok' }).click();
    await expect(page).toHaveURL(/#\/home/);

    await page.goto('#/login');
    await page.locator('input[type=email]').fill(JANA);
    await page.evaluate(() => pendoShell.network(false));
    await page.locator('input[type=password]').click();
    const failure = page.getByRole('dialog', { name: 'Anmeldung gerade nicht möglich' });
    await failure.getByRole('button').click();
    await page.evaluate(() => pendoShell.network(true));
    await page.locator('input[type=password]').click();
    await expect(page).toHaveURL(/#\/home/);
    await expect(page.getByRole('link', { name: 'Buchungen' })).toBeVisible();
  });
});
