import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { test } from '../application.ts';
import { addChatOf } from '../chat/card-stories.ts';
import { feedOf, openChat } from '../chat/long-chat.ts';
import { signedInWindow } from '../person.ts';

test('a new Mac asks about notifications when there is something to tell, and what came before the answer arrives', async ({
  start,
  services,
}) => {
  const application = await start({ platform: 'darwin', system: { notifications: 'not-determined' } });
  const { desktop } = application;
  const window = await signedInWindow(application);
  await expect.poll(() => services.chat.connections('user_mika')).toBe(1);
  const question = desktop.getByRole('article', { name: 'Question' });
  const refused = () =>
    window.evaluate(async () => (await globalThis.window.noriva.general.get()).notificationsRefused);
  const tovra = namedId('tovra');
  await window.evaluate((id) => globalThis.window.noriva.agents.getConversation(id), tovra);
  expect(await question.count()).toBe(0);

  services.chat.say('user_mika', tovra, 'Say hello');
  await question.waitFor();
  services.chat.say('user_mika', tovra, 'Say too early');
  await expect.poll(refused).toBe(true);
  await question.getByRole('button', { name: 'Allow', exact: true }).click();
  await desktop.getByRole('article', { name: 'Tovra' }).getByText('too early').waitFor();
  expect(await refused()).toBe(undefined);
});

test('on a Mac a page that unfolds at the edge of a chat is seen', async ({ start, services }) => {
  const page = services.accountOf('user_mika').files.find(({ mimeType }) => mimeType === 'text/html');
  const made = { fileId: page?.id, filename: 'berths.html', mimeType: 'text/html', version: 1 };
  const long = { you: 'Go on', reply: 'Past the red light.\n\n'.repeat(20) };
  addChatOf(services, 'Way to the berths', [
    long,
    { you: 'Make a page of it', reply: 'Here it is.', facts: { artifacts: [made] } },
    long,
  ]);
  const window = await signedInWindow(await start({ platform: 'darwin' }));
  await openChat(window, 'Way to the berths');
  const feed = feedOf(window);
  const file = feed.getByRole('button', { name: 'berths.html' });
  // Low enough for the page to be cut off from the first.
  await file.evaluate((row) => row.scrollIntoView({ block: 'end' }));
  await feed.evaluate((scroller) => scroller.scrollBy(0, 200));
  await file.click();
  const card = window.getByRole('figure', { name: 'berths.html' });
  await card.locator('img').waitFor();
  await card.evaluate((box) => box.scrollIntoView({ block: 'center' }));
  await window.locator('#views-over-page img').waitFor();
  await card.locator('img').waitFor({ state: 'detached' });
});

/** What a right click there offers. */
async function offered(window: Page): Promise<string[]> {
  await window.getByRole('menu').waitFor();
  return window.getByRole('menuitem').allInnerTexts();
}

test('a right click on text offers what the Edit menu has, and rows keep their own menu', async ({
  start,
  services,
}) => {
  addChatOf(services, 'Berths', [{ you: 'Which ones?', reply: 'All of them.' }]);
  const window = await signedInWindow(await start({ platform: 'win32' }));
  await openChat(window, 'Berths');
  const choose = (name: string) => window.getByRole('menuitem', { name, exact: true }).click();
  const field = window.getByRole('textbox', { name: 'Message Noriva' });

  const reply = feedOf(window).getByText('All of them.');
  await reply.click({ clickCount: 3 });
  await reply.click({ button: 'right' });
  expect(await offered(window)).toEqual(['Copy']);
  await choose('Copy');
  await field.click({ button: 'right' });
  expect(await offered(window)).toEqual(['Undo', 'Redo', 'Cut', 'Copy', 'Paste', 'Delete', 'Select All']);
  await choose('Paste');
  await expect.poll(() => field.innerText()).toBe('All of them.');

  // The message box keeps a history of its own, of which the system knows nothing.
  for (const [item, text] of [
    ['Undo', ''],
    ['Redo', 'All of them.'],
  ] as const) {
    await field.click({ button: 'right' });
    await choose(item);
    await expect.poll(async () => (await field.innerText()).trim()).toBe(text);
  }

  // The key for it opens the same menu where the text is.
  const { x = 0 } = (await field.boundingBox()) ?? {};
  await window.mouse.move(5, 5);
  await window.keyboard.press('ContextMenu');
  expect((await window.getByRole('menu').boundingBox())?.x).toBeGreaterThanOrEqual(x);
  await window.keyboard.press('Escape');

  await window.getByRole('navigation').getByRole('button', { name: 'Search' }).click();
  const search = window.getByRole('dialog', { name: 'Search' }).getByRole('combobox');
  await search.fill('berths');
  await search.click({ button: 'right' });
  await choose('Undo');
  await expect.poll(() => search.inputValue()).toBe('');
  expect((await field.innerText()).trim()).toBe('All of them.');
  await window.keyboard.press('Escape');

  await window.locator('[data-thread]').filter({ hasText: 'Berths' }).click({ button: 'right' });
  expect(await offered(window)).toContain('Open in New Window');
  expect(await window.getByRole('menu').count()).toBe(1);
});
