/*
 * Reads the same library three times, online, offline after a restart and online again, and
 * compares the readings. `readLibrary` gathers everything through the page's bridge, so equal
 * results mean that the page is told the same. Each start comes after a full quit or is the first,
 * so what is read offline has to come from the disk. The to-do made offline has to reach the
 * service once, even when the first answer is lost.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { test } from '../application.ts';
import { accountOf, mainWindow, quit, signedInWindow } from '../person.ts';

function readLibrary(page: Page) {
  return page.evaluate(async () => {
    const { library } = window.noriva;
    const recordings = await library.listSessions('recording');
    const { transcript } = await library.getSession(
      String(recordings.find(({ title }) => title === 'Stand-up')?.id),
    );
    const lines = transcript.turns.map(({ text }) => text);
    // Titles and names are sorted because only their presence counts. The to-dos keep their order,
    // as a new one has to come first.
    return {
      recordings: recordings.map(({ title }) => title).sort(),
      chats: (await library.listSessions('chat')).map(({ title }) => title).sort(),
      todos: (await library.listTodos(['open'])).map(({ title }) => title),
      files: (await library.listFiles()).map(({ name }) => name).sort(),
      lines,
      hits: (await library.search(String(lines.at(-1)))).map(({ title }) => title),
    };
  });
}

test('the library is there after a restart without a network, and a to-do made then arrives once', async ({
  start,
  services,
}) => {
  const online = await start();
  const seen = await readLibrary(await signedInWindow(online));
  expect(seen).toMatchObject({
    chats: expect.arrayContaining(['Four days in Onomichi']),
    todos: expect.arrayContaining(['Dentist']),
    files: expect.arrayContaining(['Release 2.4.md']),
    lines: { length: 8 },
    hits: expect.arrayContaining(['Stand-up']),
  });
  await quit(online);

  services.unplug();
  const offline = await start();
  const page = await mainWindow(offline);
  // Nobody signs in here: the account has to come back by itself.
  await accountOf(page).waitFor();
  expect(await readLibrary(page)).toEqual(seen);
  const title = 'Made on the ferry';
  await page.evaluate((words) => window.noriva.library.createTodo(words), title);
  expect((await readLibrary(page)).todos).toEqual([title, ...seen.todos]);
  await quit(offline);

  services.plugIn();
  // Set before the start, so that the first attempt meets it.
  services.disturb('POST /sessions/inbox-items', 'answer lost');
  const again = await mainWindow(await start());
  const creates = () =>
    services.received.filter(
      ({ method, url }) => method === 'POST' && url.pathname === '/sessions/inbox-items',
    );
  // Two requests but one to-do: the repeat after the lost answer must not create a second.
  await expect.poll(() => creates().length).toBe(2);
  expect(services.accountOf('user_mika').todos.filter((todo) => todo.title === title)).toHaveLength(1);
  expect((await readLibrary(again)).todos).toEqual([title, ...seen.todos]);
});
