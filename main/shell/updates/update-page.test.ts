import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../../../standins/desktop/browser/find-browser.ts';
import { updatePage } from './update-page.ts';
import { describeUpdate, type UpdateScreen } from './update-view.ts';

let browser: Browser;
let page: Page;
beforeAll(async () => {
  browser = await chromium.launch({ executablePath: findBrowser() });
  page = await browser.newPage();
  await page.goto(updatePage());
});
afterAll(() => browser.close());

/** As the core does it: the screen travels as a value in a call. */
function render(screen: UpdateScreen): Promise<{ width: number; height: number }> {
  return page.evaluate(`render(${JSON.stringify(screen)}, 380)`);
}

test('shows words from outside as they are, whatever is in them', async () => {
  const message = `<img src=x onerror="document.title='ran'"> </script><b>"bold"</b> \u2028 \${1 + 1}`;
  await render(describeUpdate({ kind: 'error', message }));
  expect(await page.textContent('p')).toBe(message);
  expect(await page.locator('img, b').count()).toBe(0);
  expect(await page.title()).toBe('Software Update');
});

test('keeps its buttons on one row, and is as wide as they need', async () => {
  const ready = describeUpdate({ kind: 'ready', version: '1.1.0' });
  expect((await render(ready)).width).toBe(380);
  const buttons = ready.buttons.map((button) => ({ ...button, label: `${button.label} and then some` }));
  const { width } = await render({ ...ready, buttons });
  const widths = await page
    .locator('button')
    .evaluateAll((all) => all.map((each) => each.getBoundingClientRect()));
  const needed = widths.reduce((sum, each) => sum + each.width, 48 + 2 * 8);
  expect(width).toBe(Math.ceil(needed));
  expect(new Set(widths.map(({ y }) => y)).size).toBe(1);
});

test('says what a restart waits for, also where that is a sentence', () => {
  const { detail } = describeUpdate({ kind: 'ready', version: '1.1.0', busy: 'Dictation is in progress.' });
  expect(detail).toBe("Dictation is in progress. Noriva will restart as soon as that's done.");
});

test.each([
  [0, '0'],
  [42, '42'],
  [undefined, null],
])('tells a download of %s percent', async (percent, value) => {
  await render(describeUpdate({ kind: 'downloading', version: '1.1.0', percent }));
  const bar = page.getByRole('progressbar');
  expect(await bar.isVisible()).toBe(true);
  expect(await bar.getAttribute('aria-valuenow')).toBe(value);
  await render(describeUpdate({ kind: 'up-to-date', version: '1.1.0' }));
  expect(await bar.isVisible()).toBe(false);
});
