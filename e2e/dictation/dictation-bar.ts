/** The floating dictation bar, as a person finds it and points at it. */
import type { Locator, Page } from 'playwright-core';
import type { BarBridge } from '../../main/dictation/bar/bar-bridge.ts';
import { type BarDock, type BarExtent, barBounds } from '../../main/dictation/bar/bar-layout.ts';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';

declare global {
  interface Window {
    readonly dictationBar: BarBridge;
  }
}

export const BAR_PAGE = '/dictation-bar/';

const PATIENCE_MS = 60_000;
/** Of the tools, once they have unfolded. */
const HALF_THICKNESS = 15;

export async function dictationBar(application: RunningApplication): Promise<Page> {
  const bar = await application.page(new RegExp(BAR_PAGE));
  await placeOf(bar).waitFor({ state: 'attached' });
  return bar;
}

/** Where the handle, the tools and the capsules appear. */
export const placeOf = (bar: Page): Locator => bar.getByRole('region');

export async function untilSized(
  bar: Page,
  dock: BarDock,
  extent: Exclude<BarExtent, 'drag'>,
): Promise<void> {
  const size = barBounds({ x: 0, y: 0, width: 1440, height: 900 }, dock, extent);
  await bar.waitForFunction(({ width, height }) => innerWidth === width && innerHeight === height, size);
}

/**
 * Answers where the pointer is then. A page's pointer keeps its place in the window, not on the screen: when the window
 * grows, it has to follow.
 */
export async function openTools(bar: Page): Promise<{ x: number; y: number }> {
  const deadline = Date.now() + PATIENCE_MS;
  while (Date.now() < deadline) {
    const hadGrown = await bar.evaluate(() => innerWidth > 200);
    const { x = 0, y = 0, width = 0, height = 0 } = (await placeOf(bar).boundingBox()) ?? {};
    const toFirstTool = Math.min(HALF_THICKNESS, width / 2, height / 2);
    const pointer = { x: x + toFirstTool, y: y + toFirstTool };
    await bar.mouse.move(pointer.x, pointer.y);
    if (
      hadGrown &&
      toFirstTool === HALF_THICKNESS &&
      (await placeOf(bar).locator('button:hover').count()) > 0
    )
      return pointer;
  }
  throw new Error('The bar does not open its tools.');
}

/** Takes the bar and holds it over a place of the work area. */
export async function dragTo(bar: Page, x: number, y: number): Promise<void> {
  await openTools(bar);
  await bar.mouse.down();
  await bar.mouse.move(1, 1);
  await bar.waitForFunction(() => innerWidth >= screen.availWidth);
  await bar.mouse.move(x, y);
  await bar.locator('[data-nearest]').waitFor();
}
