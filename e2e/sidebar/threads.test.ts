import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { mainWindows, test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { LEGS, makeBusy, sidebarOf, TRIP, threadIn } from './busy-account.ts';

const ROSA = 'Questions for Rosa';
const LETTER = 'Name for the newsletter';
const HOURS = 'Support hours in winter';
const FONTS = 'Replace the old fonts';

async function choose(window: Page, row: Locator, ...items: (string | RegExp)[]) {
  await row.click({ button: 'right' });
  for (const name of items) await window.getByRole('menuitem', { name }).first().click();
}

async function name(window: Page, label: string, words: string) {
  await window.getByLabel(label).fill(words);
  await window.keyboard.press('Enter');
}

/** To the upper part of what it is dropped on. The button stays down. */
async function carry(window: Page, row: Locator, onto: Locator) {
  await row.hover();
  await window.mouse.down();
  await onto.hover({ position: { x: 60, y: 6 } });
}

/** The titles under a heading, from top to bottom. */
const under = (window: Page, heading: string) => () =>
  sidebarOf(window).locator(`[data-group]:has-text("${heading}") + * [data-thread]`).allInnerTexts();

test('threads are renamed, pinned, put in order and deleted, and a second window follows', async ({
  start,
  services,
}) => {
  makeBusy(services);
  const application = await start({ platform: 'darwin' });
  const window = await signedInWindow(application);
  await application.control('resize', window.url(), { width: 1180, height: 1100 });
  const thread = (title: string) => threadIn(window, title);
  await thread(TRIP).click();
  await choose(window, thread(TRIP), 'Open in New Window');
  const other = (await mainWindows(application, 2)).find((each) => each !== window) ?? expect.unreachable();
  await expect.poll(() => threadIn(other, TRIP).getAttribute('aria-current')).toBe('page');

  await choose(window, thread(ROSA), 'Rename…');
  await name(window, 'Thread name', 'Rosa’s interview');
  await choose(window, thread('Rosa’s interview'), /^Pin/);
  await expect.poll(under(other, 'Pinned')).toContain('Rosa’s interview');

  await choose(window, thread(LETTER), 'Move To', 'New Section…');
  await name(window, 'Section name', 'Winter');
  await expect.poll(under(window, 'Winter')).toEqual([LETTER]);

  // A drag that is given up moves nothing, and opens nothing.
  await carry(window, thread(HOURS), thread(LETTER));
  await window.keyboard.press('Escape');
  await thread(HOURS).hover();
  await window.mouse.up();
  expect(await thread(HOURS).getAttribute('aria-current')).toBeNull();

  await carry(window, thread(HOURS), thread(LETTER));
  await window.mouse.up();
  await expect.poll(under(other, 'Winter')).toEqual([HOURS, LETTER]);
  await carry(window, thread('Rosa’s interview'), sidebarOf(window).locator('[data-group^="section:"]'));
  await window.mouse.up();
  await expect.poll(under(other, 'Winter')).toEqual([HOURS, 'Rosa’s interview', LETTER]);

  const [leg = ''] = LEGS;
  await choose(window, thread(leg), 'Detach Thread');
  await expect.poll(() => other.locator('[data-tree]').filter({ hasText: leg }).count()).toBe(0);
  await thread(TRIP).press('ArrowLeft');
  await expect.poll(() => thread(TRIP).innerText()).toBe(`${TRIP}\n3`);

  // A pick begins with the thread that is open.
  await thread(HOURS).click({ modifiers: ['Meta'] });
  await thread(LETTER).click({ modifiers: ['Shift'] });
  await expect.poll(() => sidebarOf(window).getByRole('button', { pressed: true }).count()).toBe(3);
  await thread(TRIP).click({ modifiers: ['Meta'] });
  await window.keyboard.press('Backspace');
  await window.getByRole('alertdialog').getByRole('button', { name: 'Delete 2' }).click();
  await expect.poll(under(other, 'Winter')).toEqual(['Rosa’s interview']);
  const titles = () => services.accountOf('user_mika').sessions.map(({ title }) => title);
  await expect.poll(titles).not.toContain(HOURS);

  // A session that only its computer knows becomes a conversation when something is done with it.
  await sidebarOf(window)
    .getByRole('button', { name: /^Show \d+ more/ })
    .click();
  await choose(window, thread(FONTS), /^Pin/);
  await expect.poll(under(other, 'Pinned')).toEqual([FONTS]);
  expect([await thread(FONTS).count(), titles().includes(FONTS)]).toEqual([1, true]);

  services.disturb('PUT /sessions/{sessionId}', { status: 400 });
  await choose(window, thread(leg), 'Rename…');
  await name(window, 'Thread name', 'Boats');
  await sidebarOf(window).getByRole('alert').getByText('Couldn’t rename the thread').waitFor();
});

test('a thread that needs the person says so in the sidebar, the tray and the badge, until it is answered', async ({
  start,
}) => {
  const application = await start({ platform: 'darwin' });
  const { desktop } = application;
  const window = await signedInWindow(application);
  const row = threadIn(window, 'Winter prices for each harbour');
  const inTray = desktop
    .getByRole('region', { name: 'Tray' })
    .getByRole('menuitem', { name: 'Winter prices' })
    .filter({ hasText: 'Needs you' });
  const badge = async () => Number((await desktop.getByLabel('Badge').allInnerTexts())[0] ?? 0);
  const marks = async () => [
    await row.getByRole('img', { name: '1 needs you' }).count(),
    await inTray.count(),
  ];
  await expect.poll(marks).toEqual([1, 1]);
  // Another thread has failed, and counts only once its log has been read.
  await expect
    .poll(() => window.evaluate(() => globalThis.window.noriva.needsYou.list()))
    .toContainEqual({ kind: 'conversation', sessionId: namedId('site pictures'), provider: 'codex' });
  const waiting = () => window.evaluate(() => globalThis.window.noriva.needsYou.get());
  await expect.poll(async () => (await badge()) > 0 && (await badge()) === (await waiting())).toBe(true);
  const before = await badge();

  // Folded away, its heading says it.
  await sidebarOf(window).getByRole('button', { name: 'Hide Threads' }).click();
  await sidebarOf(window)
    .locator('[data-group="threads"]')
    .getByRole('img', { name: /needs? you/ })
    .waitFor();
  await sidebarOf(window).getByRole('button', { name: 'Show Threads' }).click();

  await row.click();
  await window.getByRole('main').getByRole('button', { name: 'Allow once' }).first().click();
  await expect.poll(async () => [...(await marks()), await badge()]).toEqual([0, 0, before - 1]);
});
