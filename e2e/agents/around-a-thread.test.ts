import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { shareExampleProject } from './example-project.ts';

function screenOf(window: Page) {
  const main = window.getByRole('main');
  const field = main.locator('[role="textbox"][aria-multiline]');
  return {
    main,
    field,
    button: (name: string | RegExp) => main.getByRole('button', { name, exact: true }),
    shows: (words: string) => main.getByText(words).last().waitFor(),
    open: (title: string) => window.getByRole('navigation').getByText(title, { exact: true }).first().click(),
    async write(words: string) {
      await field.fill(words);
      await window.keyboard.press('Enter');
    },
  };
}

test('around a thread: its model and effort, its background task, the main chat, an agent that is missing', async ({
  start,
  services,
  home,
}) => {
  const application = await start();
  const window = await signedInWindow(application);
  const { main, button, shows, write } = screenOf(window);
  const project = await shareExampleProject({ application, window, services });
  const { sessionId } = await project.openThread('Tide work', 'Which model is this?');
  await shows('I work with my default model');
  const stored = () =>
    services.accountOf('user_mika').sessions.find(({ id }) => id === sessionId)?.state.agent;

  await button(/^Model and effort: .*Scripted \(default\)$/).click();
  await main.getByRole('menuitem', { name: 'More models' }).click();
  await main.getByRole('menuitemradio', { name: 'Improvised' }).click();
  await button(/Improvised · Default$/).click();
  await main.getByRole('menuitemradio', { name: 'High' }).click();
  await button(/Improvised · High$/).waitFor();
  await expect.poll(stored).toMatchObject({ effort: 'high' });
  await write('And which model now?');
  await shows('I work with improvised, at high effort.');

  await write('Watch the readings');
  await button('Allow once').click();
  await shows('I ticked it off');
  const list = main.getByRole('dialog', { name: 'Background tasks' });
  await button('1 in the background').click();
  await button('1 in the background').click();
  await list.waitFor({ state: 'detached' });
  await button('1 in the background').click();
  services.disturb('POST /agents/desktop/conversations/{sessionId}/background/stop', { status: 400 });
  await list.getByRole('button', { name: 'Stop' }).click();
  await list.getByText("Couldn't stop it. Try again.").waitFor();
  await list.getByRole('button', { name: 'Stop' }).click();
  await list.getByText('Watching · Stopped').waitFor();
  expect(stored()).toMatchObject({ background: [] });
  await window.keyboard.press('Escape');
  await list.waitFor({ state: 'detached' });
  await button('1 finished in the background').waitFor();

  await button('More').first().click();
  await main.getByRole('menuitem', { name: 'Set as Main chat' }).click();
  await shows('Main chat is now Tide work');
  await main.getByRole('status').getByRole('button', { name: 'Undo' }).click();
  await main.getByRole('heading', { name: 'Tide work' }).waitFor();
  await button('More').first().click();
  await main.getByRole('menuitem', { name: 'Set as Main chat' }).click();
  await main.getByRole('heading', { name: 'Main chat' }).waitFor();

  await write('Now uninstall yourself');
  await shows("Claude Code isn't installed");
  await button('Install Claude').waitFor();
  rmSync(join(home, '.noriva-desktop', 'missing.json'));
  await button('Install Claude').waitFor({ state: 'detached' });
});

test('Tovra answers one message after the other, and one that was refused is not lost', async ({
  start,
  services,
}) => {
  const window = await signedInWindow(await start());
  const { main, field, button, shows, open, write } = screenOf(window);
  const count = (words: string) => () => main.getByText(words, { exact: true }).count();
  await window
    .getByRole('navigation')
    .getByRole('button', { name: /^Show \d+ more/ })
    .click();
  await open('Tovra');
  await shows('I will tap you at ten to eleven');

  services.chat.pause();
  await write('Say good morning');
  await shows('Tovra is replying');
  await write('Say never mind');
  await shows('Waiting for the previous message');
  await button('Cancel').click();
  await expect.poll(count('Say never mind')).toBe(0);
  services.chat.resume();
  await main.getByText('Tovra is replying').waitFor({ state: 'detached' });
  await expect.poll(count('good morning')).toBe(1);
  await expect.poll(count('Say good morning')).toBe(1);

  const { tovra } = services.accountOf('user_mika');
  tovra.isPaired = false;
  await write('Say here again');
  await shows("Tovra isn't connected");
  tovra.isPaired = true;
  await button('Try again').click();
  await expect.poll(count('here again')).toBe(1);

  const tries = () =>
    services.chat.received.filter((frame) => JSON.stringify(frame).includes('Refuse')).length;
  await write('Refuse this');
  await button('Try again').click();
  await expect.poll(tries).toBe(2);
  await button('Try again').waitFor();
  expect(await count('Refuse this')()).toBe(1);
  await open('Export bookings as CSV');
  await main.getByRole('heading', { name: 'Export bookings as CSV' }).waitFor();
  await open('Tovra');
  await expect.poll(() => field.innerText()).toContain('Refuse this');
});

test('a thread’s files stand beside it, lie over it where there is no room, and replace it beside a chat', async ({
  start,
}) => {
  const application = await start();
  const window = await signedInWindow(application);
  const { main, button, open } = screenOf(window);
  const column = main.getByRole('complementary', { name: 'Changes and files' });
  const resize = (width: number) => application.control('resize', window.url(), { width, height: 760 });

  await resize(1180);
  await open('Export bookings as CSV');
  await column.getByRole('tab', { name: 'Changes 2' }).waitFor();
  await column.getByRole('button', { name: 'Close' }).click();
  await column.waitFor({ state: 'detached' });
  await button(/^bookings-example\.csv/).click();
  await column.getByRole('tab', { name: 'Files 1', selected: true }).waitFor();

  await resize(1000);
  await column.waitFor({ state: 'detached' });
  await button('Show Changes and Files').click();
  await column.waitFor();
  expect(await column.getByRole('separator').count()).toBe(0);
  await resize(1180);
  await column.getByRole('separator').first().waitFor();

  await open('Main chat');
  await main.getByRole('button', { name: 'Why the tests take' }).first().click();
  const pane = window.getByRole('region', { name: 'Claude thread, from Noriva' });
  await pane.getByRole('button', { name: 'Show Changes and Files' }).click();
  await pane.getByRole('list', { name: 'Files' }).getByText('test-times.svg').waitFor();
  expect(await pane.getByRole('textbox').count()).toBe(0);
  await pane.getByRole('button', { name: 'Hide Changes and Files' }).click();
  await pane.getByText('148 times').waitFor();
});
