/** The floating bar with the real core behind it: what a person does with the mouse alone. */
import { expect } from 'vitest';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';
import { test } from '../application.ts';
import { isVisible, signedInWindow, signOut, speak } from '../person.ts';
import { BAR_PAGE, dictationBar, dragTo, openTools, untilSized } from './dictation-bar.ts';

const OPEN_NORIVA = 'Control+Alt+Space';

/**
 * Gives `undefined` when the bar has no window, which is what the test expects after the sign-out.
 */
const windowOfBar = async ({ control }: RunningApplication) =>
  (await control('windows')).find(({ address }) => address.includes(BAR_PAGE));

test('the bar dictates, says where the text went, moves to another edge and hides', async ({ start }) => {
  const application = await start({ platform: 'win32' });
  const { control, desktop } = application;
  const window = await signedInWindow(application);
  const bar = await dictationBar(application);
  const button = (name: string) => bar.getByRole('button', { name, exact: true });
  // At rest the bar is visible but lets the mouse through to whatever lies beneath.
  await expect.poll(() => windowOfBar(application)).toMatchObject({ visible: true, takesMouse: false });

  async function dictate(words: string): Promise<void> {
    await openTools(bar);
    // If the button has no box, the zeros send the press to the corner, and the wait for `Stop
    // dictation` then fails.
    const { x = 0, y = 0, width = 0, height = 0 } = (await button('Dictate').boundingBox()) ?? {};
    // As Windows hands it to a window that takes no keys, while another of the application has them.
    await control('press', BAR_PAGE, { x: x + width / 2, y: y + height / 2 });
    await button('Stop dictation').waitFor();
    // The wait starts along with the words, because the live state may last only while they are
    // being said.
    await Promise.all([control('say', words), bar.locator('[data-mode="live"]').waitFor()]);
    await button('Stop dictation').click();
  }

  await openTools(bar);
  await expect
    .poll(() => bar.getByRole('tooltip').innerText())
    .toMatch(/Dictate · right Alt\s+or hold right Ctrl/);
  await expect.poll(() => windowOfBar(application)).toMatchObject({ takesMouse: true });
  await dictate('Straight from the bar.');
  await expect.poll(() => control('fieldText')).toBe('Straight from the bar.');
  // Moves the mouse off the tools, so that the bar shrinks and lets the mouse through again.
  await bar.mouse.move(1, 1);
  await untilSized(bar, 'right', 'rest');
  await expect.poll(() => windowOfBar(application)).toMatchObject({ focused: false, takesMouse: false });

  // A field that cannot be written to leaves the words no place to go, so the bar itself has to
  // show them.
  await control('focusField', 'readOnly');
  await dictate('Nowhere to go.');
  await bar.getByRole('status').getByText('Nowhere to go.').waitFor();
  await button('History').click();
  await window.getByRole('main').getByRole('heading', { name: 'Dictation' }).first().waitFor();

  const choose = (name: string) => desktop.getByRole('menuitem', { name, exact: true }).click();
  await choose('Minimize');
  await expect.poll(() => isVisible(application)).toBe(false);
  // The same keys bring the window back and then hide it again.
  await control('pressKeys', OPEN_NORIVA);
  await expect.poll(() => isVisible(application)).toBe(true);
  await control('pressKeys', OPEN_NORIVA);
  await expect.poll(() => isVisible(application)).toBe(false);
  // Hiding has to hand the keyboard back and not keep it in a hidden window.
  expect(await control('whoHasKeys')).toBe('another application');

  await untilSized(bar, 'right', 'rest');
  // It is dragged from the fourth pixel on, and until then pressed.
  const { x, y } = await openTools(bar);
  const width = async () => (await windowOfBar(application))?.bounds.width ?? 0;
  await bar.mouse.down();
  await bar.mouse.move(x + 3, y);
  // Two frames give a wrongly started drag time to widen the window. Polling would not do, since
  // the width is already small and the check would pass at once.
  await bar.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))));
  expect(await width()).toBeLessThan(1000);
  await bar.mouse.move(x + 4, y);
  // The window grows past 1000 only while it is dragged, so its width tells a drag from a press.
  await expect.poll(width).toBeGreaterThan(1000);
  // A drag that the system breaks off must not leave the whole screen covered.
  await bar.dispatchEvent('body', 'pointercancel');
  await untilSized(bar, 'right', 'rest');
  // The cancelled drag left the button down as far as the mouse is concerned, and the next drag
  // needs it released.
  await bar.mouse.up();
  // Still at the right edge: the broken-off drag has not moved it.
  expect(await windowOfBar(application)).toMatchObject({ bounds: { x: 1376 } });

  await dragTo(bar, 700, 760);
  await bar.mouse.up();
  // Dropped at 700, 760, it settles at the lower edge and is centered there: 664 plus half of 112
  // is 720, not the 700 where it was let go.
  await expect.poll(() => windowOfBar(application)).toMatchObject({ bounds: { x: 664, y: 796, width: 112 } });

  // The bar is a window of its own, so a language chosen in the main window has to reach it, in
  // both directions.
  await speak(window, 'ja-JP');
  await bar.getByRole('region', { name: '音声入力バー' }).waitFor();
  await speak(window, 'en-US');
  await bar.getByRole('region', { name: 'Dictation bar' }).waitFor();

  await openTools(bar);
  await button('Dictate').click({ button: 'right' });
  await desktop.getByRole('menuitem', { name: 'Hide for 1 Hour' }).click();
  // Hidden is not closed: the page of the bar is still there to be asked, and its window goes only
  // with the sign-out below.
  await bar.locator('[data-shell="gone"]').waitFor();

  await signOut(window);
  await expect.poll(() => windowOfBar(application)).toBeUndefined();
});

test('a ring nearby is set up from the bar, and the meeting tool hands over to the pill', async ({
  start,
}) => {
  const application = await start({ platform: 'darwin' });
  const { control, desktop } = application;
  const window = await signedInWindow(application);
  const bar = await dictationBar(application);
  const button = (name: string) => bar.getByRole('button', { name, exact: true });

  // The panel opens without a click, because the ring is nearby and not yet set up.
  await bar.getByText('Your Noriva Ring is nearby.').waitFor();
  await untilSized(bar, 'right', 'panel');
  await button('Set up').click();
  await button('Connect').click();
  await bar.getByText('Tap your ring, speak, tap again.').waitFor();
  // The words are said while the ring is pressed, and the release follows once both are done.
  await Promise.all([control('say', 'Hello ring.'), control('pressRing')]);
  await control('releaseRing');
  await bar.getByRole('dialog').getByText('Hello ring.').waitFor();
  // The switch is what turns `ringAutoSend` on in the settings read below.
  await bar.getByRole('switch').click();
  await button('Done').click();
  await untilSized(bar, 'right', 'rest');
  const { prefs } = await window.evaluate(() => globalThis.window.noriva.dictation.getSettings());
  // Finishing the set-up also marks it as dismissed, and yet it can be opened again on request, as
  // the next lines show.
  expect(prefs).toMatchObject({ ringAutoSend: true, ringSetup: { connected: true, dismissed: true } });

  await window.evaluate(() => globalThis.window.noriva.dictation.openRingSetup());
  await bar.getByRole('dialog', { name: 'Set up your ring' }).waitFor();
  // Opened on request, the panel takes the keyboard, and closing it has to give the keyboard up
  // again.
  await expect.poll(() => windowOfBar(application)).toMatchObject({ focused: true });
  await untilSized(bar, 'right', 'panel');
  await button('Close').click();
  await untilSized(bar, 'right', 'rest');
  expect(await windowOfBar(application)).toMatchObject({ focused: false });

  // It stays for the application that comes to the front then.
  await desktop.getByRole('menuitem', { name: 'Hide Noriva Dev' }).click();
  await expect.poll(() => isVisible(application)).toBe(false);
  expect(await windowOfBar(application)).toMatchObject({ visible: true });

  await openTools(bar);
  await button('Meeting notes').click();
  // The pill has to show the meeting first. The bar then goes, so that the two do not stay side by
  // side.
  await expect.poll(async () => (await control('pill'))?.meeting).toBeTruthy();
  await bar.locator('[data-shell="gone"]').waitFor();
});
