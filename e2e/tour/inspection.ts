/** The tour as a test: what no place may have, whatever it shows. */
import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { RESOURCES } from '../../catalogs/translator.ts';
import { test } from '../application.ts';
import type { Stop } from './stop.ts';
import { walk } from './walk.ts';

declare global {
  interface Window {
    readonly axe: typeof axe;
  }
}

const NAMESPACES = Object.keys(RESOURCES['en-US']).map((key) => key.split('.')[0]);
const KEY_OR_SLOT = new RegExp(
  `\\b(?:${[...new Set(NAMESPACES)].join('|')})\\.[a-z][\\w.-]*|\\{\\{\\w+`,
  'g',
);
/** The one thing that a person reads and that looks like a key. */
const FILE_OR_HOST = /\.(example|md|pdf|png|csv|json|html|ts)$/;

export function inspect(stops: Stop[]) {
  test('no place has an error, a key for a text, an overflow or a barrier', { timeout: 400_000 }, async ({
    start,
    services,
  }) => {
    const application = await start({ platform: 'win32' });
    const findings: string[] = [];
    const context = application.desktop.context();
    context.on('weberror', (failure) => findings.push(String(failure.error())));
    context.on('console', (message) => {
      if (message.type() === 'error') findings.push(`${message.location().url}: ${message.text()}`);
    });

    const size = { width: 820, height: 520 };
    const tour = { application, services, platform: 'win32', language: 'en-US', size, stops } as const;
    await walk(tour, async ({ name }, page, colours) => {
      // Nothing but its colours is different in the dark.
      const found =
        colours === 'dark'
          ? await barriers(page, ['color-contrast', 'link-in-text-block'])
          : [
              ...(await keysShown(page)),
              ...(await overflow(page)),
              ...(await underSystemButtons(page)),
              ...(await barriers(page)),
            ];
      findings.push(...found.map((finding) => `${name}, ${colours}: ${finding}`));
    });

    expect(findings).toEqual([]);
    expect(application.complaints()).toBe('');
  });
}

async function keysShown(page: Page): Promise<string[]> {
  const read = await page.locator('body').ariaSnapshot();
  return (read.match(KEY_OR_SLOT) ?? []).filter((key) => !FILE_OR_HOST.test(key));
}

function overflow(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const isCutOff = (element: Element | null): boolean =>
      element !== null &&
      element !== document.body &&
      (getComputedStyle(element).overflowX !== 'visible' || isCutOff(element.parentElement));
    return [...document.body.querySelectorAll('*')]
      .filter((element) => element.checkVisibility({ opacityProperty: true, visibilityProperty: true }))
      .filter((element) => element.getBoundingClientRect().right > innerWidth + 1)
      .filter((element) => !isCutOff(element.parentElement))
      .map((element) => `${element.tagName} ${element.className} is wider than the window`);
  });
}

/**
 * Windows draws its own buttons over the end of the main window's title band: nobody can press what lies there. They
 * reach two pixels further down, but there things only scroll by.
 */
function underSystemButtons(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    if (!document.querySelector('.shell.windows, [data-windows]')) return [];
    const systemButtons = { width: 138, height: 50 };
    return [...document.querySelectorAll('button')]
      .filter((button) => button.checkVisibility({ opacityProperty: true, visibilityProperty: true }))
      .filter((button) => {
        const { left, right, top, height } = button.getBoundingClientRect();
        const middle = top + height / 2;
        const isThere =
          right > innerWidth - systemButtons.width && middle > 0 && middle < systemButtons.height;
        // Out of sight below something else, it isn't there to be pressed either.
        return isThere && button.contains(document.elementFromPoint((left + right) / 2, middle));
      })
      .map((button) => `${button.ariaLabel ?? button.textContent} lies under the system's buttons`);
  });
}

async function barriers(page: Page, rules?: string[]): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  const { violations } = await page.evaluate((runOnly) => {
    // The system's material shines through the window, dark in the dark; axe would take it for white.
    document.documentElement.style.backgroundColor = 'Canvas';
    // Left to itself it would fetch the style sheets again, which the pages' policy forbids.
    return window.axe.run({ preload: false, resultTypes: ['violations'], ...(runOnly && { runOnly }) });
  }, rules);
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ nodes }) => nodes.map(({ html, failureSummary }) => `${html}: ${failureSummary}`));
}
