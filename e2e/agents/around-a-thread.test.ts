import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { changeState } from '../../standins/services/back-end/sessions/sessions.ts';
import { test } from '../application.ts';
import { lengthenOffers, signedInWindow } from '../person.ts';
import { computerConnected, shareExampleProject } from './example-project.ts';
import { threadScreen } from './thread-screen.ts';

test('around a thread: its model and effort, its background task, the main chat, an agent that is missing or signed out', async ({
  start,
  services,
  home,
}) => {
  const application = await start();
  const window = await signedInWindow(application);
  await lengthenOffers(window);
  const { main, button, shows, write } = threadScreen(window);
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

  // The message that found it signed out goes again after a sign-in, but not after one that was given up.
  await write('Now sign yourself out');
  await button('Sign in to Claude Code').click();
  await button('Cancel').click();
  await button('Sign in to Claude Code').click();
  await shows('Finish signing in to Claude Code');
  rmSync(join(home, '.noriva-desktop', 'signed-out.json'));
  await shows('I’m signed in again.');
  await button('Sign in to Claude Code').waitFor({ state: 'detached' });
  expect(await main.getByText('I’m signed in again.').count()).toBe(1);
});

test('Tovra answers one message after the other, and one that was refused is not lost', async ({
  start,
  services,
}) => {
  const window = await signedInWindow(await start());
  const { main, field, button, shows, open, write } = threadScreen(window);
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
  // Gone on return, they would seem lost, and be written again.
  await open('Export bookings as CSV');
  await open('Tovra');
  await expect.poll(count('Say good morning')).toBe(1);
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
  await open('Tovra');
  await expect.poll(() => field.innerText()).toContain('Refuse this');

  await window.evaluate(() => globalThis.window.noriva.agents.setPaused('tovra', true));
  await expect.poll(() => field.getAttribute('aria-placeholder')).toContain('Tovra is paused');
  expect(await button('Send').isDisabled()).toBe(true);
});

test('a thread’s files stand beside it, lie over it where there is no room, and replace it beside a chat', async ({
  start,
  services,
}) => {
  const application = await start();
  const window = await signedInWindow(application);
  const { main, button, open } = threadScreen(window);
  const column = main.getByRole('complementary', { name: 'Changes and files' });
  const edge = column.getByRole('separator', { name: 'Resize Changes and files' });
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
  expect(await edge.count()).toBe(0);
  await resize(1180);
  await edge.waitFor();

  await open('Main chat');
  await main.getByRole('button', { name: 'Why the tests take' }).first().click();
  const pane = window.getByRole('region', { name: 'Claude thread, from Noriva' });
  await pane.getByRole('button', { name: 'Show Changes and Files' }).click();
  await pane.getByRole('grid', { name: 'Files' }).getByText('test-times.svg').waitFor();
  expect(await pane.getByRole('textbox').count()).toBe(0);
  await pane.getByRole('button', { name: 'Hide Changes and Files' }).click();
  await pane.getByText('148 times').waitFor();

  // With both changes and files a tab has a switch between them, and a pane of its own has a row of tabs.
  const project = await shareExampleProject({ application, window, services });
  const { sessionId, say } = await project.openThread('Spring tides', 'Write a report');
  await button('Allow once').click();
  await main.getByText('I ticked it off').waitFor();
  await say('Now run the tests');
  services.visit('user_mika', (asked) => changeState(asked, sessionId, { parent: namedId('main chat') }));
  await open('Main chat');
  await main.getByRole('button', { name: 'Spring tides' }).last().click();
  await pane.getByText('Write a report').first().waitFor();
  await pane.getByRole('button', { name: 'Show Changes and Files' }).click();
  await pane.getByText('TODO.md').first().waitFor();
  await pane.getByLabel('Changes or files').getByText('Files').click();
  await pane.getByRole('grid', { name: 'Files' }).getByText('work.md').waitFor();

  await window.getByRole('navigation').getByRole('button', { name: 'To Do' }).click();
  await main.getByRole('button', { name: /need you$/ }).click();
  await main.getByRole('button', { name: 'Spring tides' }).click();
  await pane.getByRole('tab', { name: 'Files 1' }).click();
  await pane.getByRole('grid', { name: 'Files' }).getByText('work.md').waitFor();
  await pane.getByRole('tab', { name: 'Thread' }).click();
  await pane.getByRole('button', { name: 'Allow once' }).waitFor();
});

test('a computer is connected by hand, and a thread asks for its folder', async ({ start, services }) => {
  const window = await signedInWindow(await start());
  const { main, button, shows, open } = threadScreen(window);
  const sidebar = window.getByRole('navigation');
  const sheet = window.getByRole('dialog', { name: /^Connect this/ });
  const STARTING = 'POST /agents/desktop/conversations';
  await computerConnected(window);

  await window.evaluate(() => globalThis.window.noriva.agents.removeThisMac());
  await sidebar.getByRole('button', { name: 'Set up', exact: true }).last().click();
  services.disturb('POST /agents/desktop/pairing-codes', { status: 400 });
  await sheet.getByRole('button', { name: 'Connect' }).click();
  await sheet.getByRole('alert').getByText('Could not get a code').waitFor();
  await sheet.getByRole('button', { name: 'Try again' }).click();
  await sheet.waitFor({ state: 'detached' });
  await computerConnected(window);

  services.disturb(STARTING, { status: 409, detail: { code: 'workspace_required' } });
  await sidebar.getByRole('button', { name: 'New thread' }).first().click();
  await window.getByRole('menuitem', { name: 'New Claude thread' }).first().click();
  await shows('Share a folder for Claude to work in');
  services.disturb(STARTING, { status: 400 });
  await button('Share and use Noriva').click();
  await main.getByRole('alert').getByText("Couldn't start the thread").waitFor();

  // Whoever has gone on meanwhile stays there.
  const held = services.hold(STARTING);
  await button('Share and use Noriva').click();
  await held.arrived;
  await open('Winter prices for each harbour');
  held.release();
  await sidebar
    .getByRole('button', { name: /^Claude/ })
    .first()
    .waitFor();
  expect(await main.getByRole('heading', { name: 'Winter prices for each harbour' }).count()).toBe(1);
});
