import { AxeBuilder } from '@axe-core/playwright';
import type { Page } from '@playwright/test';

/** What a machine finds wrong on the page or in a part of it, one line a rule. */
export async function faults(page: Page, part?: string): Promise<string[]> {
  // Pages of others are theirs: without this, each look would open a second page to put them together.
  const axe = new AxeBuilder({ page }).setLegacyMode().options({ iframes: false });
  const { violations } = await (part ? axe.include(part) : axe).analyze();
  return violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`);
}

/** More than a page shows at first; a long list need not be walked to its end. */
const MANY = 40;

/**
 * Walks over the page, or the dialog that covers it, with the Tab key. Tells which controls it does not
 * reach, and what has the focus behind something else.
 */
export async function keyboardFaults(page: Page): Promise<string[]> {
  const reached = new Set<string>();
  const found: string[] = [];
  await page.keyboard.press('Tab');
  // The focus may be outside of the page, and comes back some Tabs later.
  const isOutside = () => page.evaluate(() => !!document.activeElement?.matches('body, h1'));
  for (let tabs = 0; tabs < 4 && (await isOutside()); tabs++) await page.keyboard.press('Tab');
  const first = await page.evaluateHandle(() => document.activeElement);
  // Only these have to be reached: new ones may appear behind the focus when the minute is full.
  const asked = await page.evaluate(whatCanHaveFocus);
  for (let tabs = 0; ; tabs++) {
    if (tabs === MANY) return found;
    const { name, isSeen } = await page.evaluate(whatHasFocus);
    reached.add(name);
    if (!isSeen) found.push(`hidden: ${name}`);
    await page.keyboard.press('Tab');
    if (await first.evaluate((one) => one === document.activeElement)) break;
  }
  const controls = await page.evaluate(whatCanHaveFocus);
  const missed = controls.filter((name) => asked.includes(name) && !reached.has(name));
  return [...found, ...missed.map((name) => `not reached: ${name}`)];
}

/** The control with the focus, and whether it has come into view within some frames. */
async function whatHasFocus(): Promise<{ name: string; isSeen: boolean }> {
  const isSeen = (focused: Element) => {
    const { left, top, right, bottom } = focused.getBoundingClientRect();
    return [top + 4, (top + bottom) / 2, bottom - 4].some((y) => {
      const seen = document.elementFromPoint((left + right) / 2, y);
      return !!seen && (focused.contains(seen) || !!seen.closest('label')?.contains(focused));
    });
  };
  for (let frame = 0; ; frame++) {
    await new Promise(requestAnimationFrame);
    const focused = document.activeElement;
    const name = focused?.getAttribute('aria-label') ?? focused?.textContent;
    // A page of others moves its own controls into view.
    if (!focused || focused.matches('body, iframe')) return { name: '', isSeen: true };
    focused.setAttribute('data-reached', '');
    if (isSeen(focused) || frame > 30) {
      return { name: `${focused.id} ${name?.trim()}`, isSeen: isSeen(focused) };
    }
  }
}

/** The controls that Tab has not reached yet, by id and name: they may be drawn anew meanwhile. */
function whatCanHaveFocus(): string[] {
  const controls = 'a[href], button, input, select, textarea, [tabindex="0"]';
  const dialog = [...document.querySelectorAll('[aria-modal="true"]')].at(-1) ?? document;
  return [...dialog.querySelectorAll<HTMLInputElement>(controls)]
    .filter((one) => one.tabIndex >= 0 && !one.disabled && one.type !== 'radio')
    .filter((one) => !one.hasAttribute('data-reached'))
    .filter((one) => !one.closest('[inert], [aria-hidden="true"]'))
    .filter((one) => one.checkVisibility({ visibilityProperty: true }))
    .map((one) => `${one.id} ${(one.getAttribute('aria-label') ?? one.textContent).trim()}`);
}

/** What reaches beyond the edge of the screen with text at 200 %. */
export async function largeTextFaults(page: Page): Promise<string[]> {
  const root = page.locator('html');
  await root.evaluate((html) => (html.style.fontSize = '200%'));
  // The page may lay itself out anew.
  await page.evaluate(
    () => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 50))),
  );
  const found = await page.evaluate(() => {
    const width = document.documentElement.clientWidth;
    const scrolls = (one: Element | null): boolean =>
      !!one && (/auto|scroll/.test(getComputedStyle(one).overflowX) || scrolls(one.parentElement));
    return [...document.querySelectorAll('button, a, input, select, h1, h2, h3, p, label')]
      .filter((one) => one.checkVisibility() && !one.closest('.visually-hidden, .maplibregl-map'))
      .filter((one) => {
        const { left, right } = one.getBoundingClientRect();
        return right > left && (left < -1 || right > width + 1) && !scrolls(one.parentElement);
      })
      .map((one) => `beyond the edge: ${one.outerHTML.slice(0, 200)}`);
  });
  await root.evaluate((html) => (html.style.fontSize = ''));
  return found;
}

/** What a finger needs to move a list, and an eye to read it. */
const ROW = 48;

/** Waits for the sheet, which follows the screen or a key one frame later and moves for a moment. */
async function sheetRests(page: Page): Promise<void> {
  await page.evaluate(
    () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))),
  );
  await page.waitForFunction(() =>
    document.getAnimations().every(({ playState }) => playState !== 'running'),
  );
}

/**
 * What cannot be used where the screen is low: controls outside of it that nothing scrolls into view,
 * and lists of which less than a row is left. A sheet is opened first.
 */
export async function lowScreenFaults(page: Page): Promise<string[]> {
  const grip = page.getByRole('button', { name: 'Inhalt ganz anzeigen', expanded: false });
  await sheetRests(page);
  if (await grip.isVisible()) await grip.press('Enter');
  await sheetRests(page);
  return page.evaluate((row) => {
    const page = document.documentElement;
    const above = (one: Element | null): Element[] =>
      one ? [one, ...above(one.parentElement)] : [];
    const stays = (one: Element) => /sticky|fixed/.test(getComputedStyle(one).position);
    const scrolls = (one: Element) =>
      one === page || /auto|scroll/.test(getComputedStyle(one).overflowY);
    /** What moves a control into view; undefined if it stands still on the screen. */
    const scrollerOf = (control: Element) => {
      const scroller = above(control).find((one) => scrolls(one) || stays(one));
      return scroller && scrolls(scroller) ? scroller : undefined;
    };
    /** The height in which a list can be seen and moved with a finger, in pixels. */
    const roomOf = (scroller: Element) => {
      const { left, width } = scroller.getBoundingClientRect();
      const seen = (y: number) => {
        const parts = above(document.elementFromPoint(left + width / 2, y));
        const end = parts.indexOf(scroller);
        return end >= 0 && !parts.slice(0, end).some(stays);
      };
      return Array.from({ length: innerHeight }, (_, y) => y).filter(seen).length;
    };
    const dialog = [...document.querySelectorAll('[aria-modal="true"]')].at(-1) ?? document;
    const controls = [
      ...dialog.querySelectorAll('button, a[href], input, select, textarea'),
    ].filter(
      (one) => one.checkVisibility({ visibilityProperty: true }) && !one.closest('.skip, [inert]'),
    );
    const scrollers = new Set(controls.map(scrollerOf));
    const cut = controls.filter((one) => {
      const { top, bottom } = one.getBoundingClientRect();
      return !scrollerOf(one) && (top < 0 || bottom > innerHeight);
    });
    return [
      ...cut.map((one) => `out of reach: ${one.outerHTML.slice(0, 200)}`),
      ...[...scrollers]
        .filter((one) => one && one.scrollHeight > one.clientHeight + 1)
        .map((one) => ({ one: one!, room: roomOf(one!) }))
        .filter(({ room }) => room < row)
        .map(
          ({ one, room }) => `${room} px to scroll in: ${one.tagName} ${one.id} ${one.className}`,
        ),
    ];
  }, ROW);
}

/** Sets the text size, in per cent, as in the browser's settings. Has to come before the app starts. */
export async function useTextSize(page: Page, percent: number): Promise<void> {
  await page.addInitScript((size) => {
    const style = new CSSStyleSheet();
    style.replaceSync(`:root { font-size: ${size}% }`);
    document.adoptedStyleSheets.push(style);
  }, percent);
}
