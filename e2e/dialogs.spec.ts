import { faults } from './support/accessibility';
import { signIn } from './support/customer';
import { expect, test } from './support/test';

test.describe('dialogs of the showcase', { tag: '@everything' }, () => {
  test.beforeEach(({ page }) => page.goto('#/showcase/dialogs'));

  test('have no fault that a machine finds, and stay open beside their buttons', async ({
    page,
  }) => {
    // Half faded in, words have less contrast.
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await signIn(page);
    await page.goto('#/showcase/dialogs');
    const entries = page.locator('.rows button');
    await expect(entries.first()).toBeVisible();
    for (const name of await entries.allTextContents()) {
      await test.step(name, async () => {
        await page.getByRole('button', { name, exact: true }).click();
        const dialog = page.getByRole('dialog');
        await expect(dialog.getByRole('heading').first()).toBeFocused();
        await page.mouse.click(5, 5);
        await page.keyboard.press('Escape');
        await expect(dialog).toBeVisible();
        expect(await faults(page, '[role=dialog]')).toEqual([]);
        const hidden = await dialog.evaluate((element) => {
          document.documentElement.style.fontSize = '200%';
          return element.scrollWidth - element.clientWidth;
        });
        expect(hidden, 'beyond the edge with text at 200 %').toBe(0);
        await page.evaluate(() => document.documentElement.style.removeProperty('font-size'));
        await page.goBack();
        await expect(dialog).toBeHidden();
      });
    }
  });

  test('are not answered by the second half of a double tap on the screen below', async ({
    page,
  }) => {
    const entry = page.getByRole('button', { name: 'End a rental' });
    const confirm = page.getByRole('dialog').getByRole('button', { name: 'Beenden' });
    await entry.click();
    const { x, y } = (await confirm.boundingBox())!;
    await confirm.click();
    await expect(page.getByRole('status')).toHaveText('true');

    // As soon as the dialog stands there, somebody taps where its button is.
    await entry.click({ trial: true });
    const tapped = await entry.evaluate(
      async (row, [x, y]) => {
        (row as HTMLElement).click();
        while (!document.querySelector('.dialog-actions')) await new Promise(requestAnimationFrame);
        return document.elementFromPoint(x, y)!.tagName;
      },
      [x + 20, y + 20],
    );
    expect(['HTML', 'BODY']).toContain(tapped);
    await confirm.click();
    await expect(confirm).toBeHidden();
  });

  test('keep the second half of a double tap on their buttons from the screen below', async ({
    page,
  }) => {
    await page.getByRole('button', { name: 'End a rental' }).click();
    const confirm = page.getByRole('dialog').getByRole('button', { name: 'Beenden' });
    await expect(confirm).toBeVisible();
    // Waits until the dialog takes taps.
    await confirm.click({ trial: true });
    const tapped = await confirm.evaluate(async (button) => {
      const { x, y } = button.getBoundingClientRect();
      (button as HTMLElement).click();
      while (document.querySelector('.dialog-actions')) await new Promise(requestAnimationFrame);
      return document.elementFromPoint(x + 20, y + 20)!.tagName;
    });
    expect(['HTML', 'BODY']).toContain(tapped);
    // A moment later the screen below answers again.
    await page.getByRole('button', { name: 'End a rental' }).click();
    await expect(confirm).toBeVisible();
  });

  for (const name of ['Introduce the tracking', 'Welcome new customers']) {
    test(`turn one page for a double tap: ${name}`, async ({ page }) => {
      await page.getByRole('button', { name }).click();
      const dialog = page.getByRole('dialog');
      const next = dialog.getByRole('button', { name: 'Weiter' });
      await next.dblclick();
      await expect(dialog.getByRole('button')).toHaveText(['Zurück', 'Weiter']);
      await next.dblclick();
      await expect(dialog.getByRole('button', { name: "Los geht's" })).toBeVisible();
    });
  }

  test('rent nothing when the way back from the damages is tapped twice', async ({ page }) => {
    await page.getByRole('button', { name: 'Unlock a car, two accounts' }).click();
    const dialog = page.getByRole('dialog');
    await dialog.getByRole('checkbox').first().check();
    await dialog.getByRole('checkbox').last().check();
    await dialog.getByRole('button', { name: 'Schadensliste anzeigen' }).click();
    const back = dialog.getByRole('button', { name: 'Zurück' });
    await back.click({ trial: true });
    // The second tap falls on the button of the view that comes back.
    const tapped = await back.evaluate(async (button) => {
      (button as HTMLElement).click();
      while (document.querySelector('app-vehicle-damages')) {
        await new Promise(requestAnimationFrame);
      }
      const { x, y } = document.querySelector('.dialog-actions .primary')!.getBoundingClientRect();
      return document.elementFromPoint(x + 20, y + 20)!.tagName;
    });
    expect(['HTML', 'BODY']).toContain(tapped);
    await dialog.getByRole('button', { name: 'Freischalten' }).click();
    await expect(page.getByRole('status')).toHaveText('true');
  });
});
