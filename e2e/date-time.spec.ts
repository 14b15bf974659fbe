import { expect, test } from './support/test';

test(
  'the date and time dialog gives back what it shows, however fast "Ok" comes',
  { tag: '@everything' },
  async ({ page }) => {
    await page.clock.setFixedTime('2025-12-03T08:05:20+01:00');
    await page.goto('#/showcase/date-time');
    const result = page.getByRole('status').first();
    const dialog = page.getByRole('dialog');
    const open = () => page.getByRole('button', { name: 'Abfahrt oder Ankunft' }).click();

    await open();
    await expect(dialog.getByRole('heading')).toBeFocused();
    await dialog.getByRole('button', { name: 'Ankunft' }).click();
    await expect(dialog.getByRole('heading', { name: 'Ankunft' })).toBeVisible();
    await dialog.getByLabel('Uhrzeit').press('ArrowUp');
    await dialog.getByRole('button', { name: 'Ok' }).click();
    await expect(result).toHaveText('03.12.2025, 09:05:00 false');

    // Half typed it is left alone; left like that, it shows what will be used.
    await open();
    await dialog.getByLabel('Uhrzeit').press('Backspace');
    await dialog.getByLabel('Datum').press('Backspace');
    await expect(dialog.getByLabel('Uhrzeit')).toHaveValue('08:05');
    await expect(dialog.getByLabel('Datum')).toHaveValue('');
    await dialog.getByRole('button', { name: 'Ok' }).click();
    await expect(result).toHaveText('03.12.2025, 08:05:00 true');

    await open();
    await dialog.getByRole('button', { name: 'In 1 Std' }).dblclick();
    await expect(dialog).toBeHidden();
    await expect(result).toHaveText('03.12.2025, 09:05:00 true');

    await open();
    await page.keyboard.press('Escape');
    await dialog.getByRole('button', { name: 'Abbrechen' }).click();
    await expect(result).toHaveText('');
  },
);
