import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Services } from '../../standins/services/services.ts';
import { test } from '../application.ts';
import { accountOf, keptDrafts, mainWindow, signedInWindow } from '../person.ts';
import { phoneOf } from '../phone.ts';
import { computerReady } from '../work/planning.ts';
import { feedOf, openNewThread, write } from './long-chat.ts';

const button = (place: Locator | Page, name: string | RegExp) =>
  place.getByRole('button', { name, exact: true });
const fieldOf = (window: Page) => window.getByRole('textbox', { name: 'Message Noriva' });
const stopOf = (window: Page) => button(window.locator('form').first(), 'Stop');

/** How the back end has every task with these words. */
function tasksOf(services: Services, message: string) {
  const { chatTasks } = services.accountOf('user_mika');
  return chatTasks.filter(({ payload }) => payload.message === message).map(({ status }) => status);
}

/** Moves a paused answer on until this shows. */
async function playUntil({ chat }: Services, shown: Locator) {
  await expect
    .poll(async () => {
      const isShown = await shown.first().isVisible();
      if (!isShown) chat.beat();
      return isShown;
    })
    .toBe(true);
}

test('a new thread is asked, steered and stopped, and what waited behind the answer goes next', async ({
  start,
  services,
}) => {
  const window = await signedInWindow(await start());
  const feed = feedOf(window);
  await openNewThread(window);

  // The steps come first, and what is written meanwhile goes into the same answer.
  services.chat.pause();
  await write(window, 'Take your time');
  await playUntil(services, feed.getByText(/berths/));
  expect(await window.getByRole('group', { name: 'Suggestions' }).count()).toBe(0);
  // The caret has stayed in the field.
  await window.keyboard.insertText('Only the north pier');
  await window.keyboard.press('Enter');
  await expect.poll(() => tasksOf(services, 'Only the north pier')).toEqual(['queued']);
  services.chat.resume();
  await feed.getByText('You added “Only the north pier”, and I kept it in mind.').waitFor();
  await stopOf(window).waitFor({ state: 'detached' });
  await expect.poll(() => feed.getByText('Only the north pier', { exact: true }).count()).toBe(1);

  // The words come bit by bit. A message behind them is refused, goes again, and waits until they are stopped.
  services.chat.pause();
  await write(window, 'Count to 2000');
  await playUntil(services, feed.getByText(/^1 2 3 4 5 6/));
  services.chat.refuseNext();
  await write(window, 'Say the tide is out');
  await feed.getByText("Didn't send").waitFor();
  await button(feed, 'Try again').click();
  await expect.poll(() => tasksOf(services, 'Say the tide is out')).toEqual(['queued']);
  await feed.getByText('Say the tide is out').waitFor();
  // One from the phone is taken back while the line is gone, and its words come with the line.
  const sessionId = String(services.chat.received.at(-1)?.sessionId);
  services.chat.say('user_mika', sessionId, 'Say the boats are in');
  await button(feed, 'Withdraw').waitFor();
  services.disturb('DELETE /agents/session-queue/tasks/{taskId}', 'answer lost');
  services.disturb('DELETE /agents/session-queue/tasks/{taskId}', 'cut', 2);
  await button(feed, 'Withdraw').click();
  await expect.poll(() => fieldOf(window).innerText()).toBe('Say the boats are in');
  expect(await feed.getByText('Say the boats are in').count()).toBe(0);
  await fieldOf(window).fill('');
  await stopOf(window).click();
  await playUntil(services, feed.getByText('the tide is out', { exact: true }));
  services.chat.resume();
  expect(tasksOf(services, 'Count to 2000')).toEqual(['aborted']);
  await expect.poll(() => feed.getByText(/^1 2 3 4 5 6/).count()).toBe(1);

  // An answer that was asked for on the phone is stopped from here.
  await stopOf(window).waitFor({ state: 'detached' });
  services.chat.say('user_mika', sessionId, 'Count to 9999');
  await feed.getByText('Count to 9999').waitFor();
  // Only what comes next can be sent now.
  for (const words of ['Say low tide', 'Say high tide']) services.chat.say('user_mika', sessionId, words);
  await button(feed, 'Withdraw').nth(1).waitFor();
  expect(await button(feed, 'Send now').count()).toBe(1);
  await button(window.getByRole('main'), 'More').click();
  await window.getByRole('menuitem', { name: 'Stop' }).click();
  await expect.poll(() => tasksOf(services, 'Count to 9999')).toEqual(['aborted']);

  // One that is stopped before its answer begins goes back to its author.
  await feed.getByText('high tide', { exact: true }).waitFor();
  await stopOf(window).waitFor({ state: 'detached' });
  // Read anew, the chat no longer takes what has just been answered for waiting.
  await window.reload();
  await feed.getByText('high tide', { exact: true }).waitFor();
  services.chat.pause();
  await write(window, 'Say it to nobody');
  await stopOf(window).click();
  await expect.poll(() => fieldOf(window).innerText()).toBe('Say it to nobody');
  await expect.poll(() => feed.getByText('Say it to nobody').count()).toBe(0);
  services.chat.resume();
  await fieldOf(window).press('Enter');
  await feed.getByText('it to nobody', { exact: true }).waitFor();
});

test('a first message that is stopped on a bad line is back in its field, and stays there', async ({
  start,
  services,
}) => {
  const first = await start();
  let window = await signedInWindow(first);
  const shows = (words: string) => expect.poll(() => fieldOf(window).innerText()).toBe(words);
  await openNewThread(window);
  services.unplug();
  await write(window, 'Say it to nobody');
  await stopOf(window).click();
  await shows('Say it to nobody');
  // Any sooner, a crash leaves the message in its chat as not sent.
  expect(await keptDrafts(window)).toContain('Say it to nobody');
  await first.kill();
  window = await mainWindow(await start());
  await shows('Say it to nobody');

  // Its thread has nothing else yet, and the sidebar still leads back to it.
  const navigation = window.getByRole('navigation');
  await navigation.getByRole('button', { name: 'Main chat' }).first().click();
  await window.getByRole('heading', { name: 'Main chat' }).waitFor();
  services.plugIn();
  await button(navigation, /^Noriva AI Chat/).click();
  await shows('Say it to nobody');

  // What is written later arrives, and the stopped message never does.
  await fieldOf(window).press('End');
  await window.keyboard.insertText(' but you');
  await fieldOf(window).press('Enter');
  await expect.poll(() => tasksOf(services, 'Say it to nobody but you')).toEqual(['completed']);
  expect(tasksOf(services, 'Say it to nobody')).toEqual([]);
});

test('a message is not lost to a bad line, and work for an agent opens beside the chat', async ({
  start,
  services,
}) => {
  const window = await signedInWindow(await start());
  const feed = feedOf(window);
  await computerReady(window);

  // It goes by itself when the network is back.
  services.unplug();
  await write(window, 'Say back again');
  await feed.getByText('Noriva will send it when the connection is back.').waitFor();
  await expect.poll(() => fieldOf(window).innerText()).not.toContain('back again');
  services.plugIn();
  await feed.getByText('back again', { exact: true }).waitFor();
  await expect.poll(() => tasksOf(services, 'Say back again')).toEqual(['completed']);
  await expect.poll(() => feed.getByText('Say back again').count()).toBe(1);

  await write(window, 'Ask Claude to count the berths');
  await button(feed, /Claude.*count the berths/)
    .first()
    .click();
  const beside = window.locator('#companion-pane');
  await beside.getByRole('textbox', { name: 'Message Claude' }).waitFor();
  await beside.getByText('count the berths').first().waitFor();

  // A thread that is started with "@" takes that place.
  await fieldOf(window).click();
  await fieldOf(window).pressSequentially('@Codex');
  await window
    .getByRole('option', { name: /^Codex/ })
    .first()
    .click();
  await window.keyboard.insertText('Sort the harbours');
  await fieldOf(window).press('Enter');
  await beside.getByRole('textbox', { name: 'Message Codex' }).waitFor();
  await beside.getByText('Sort the harbours').first().waitFor();

  // What is deleted on the phone meanwhile isn't there behind the settings.
  await accountOf(window).click();
  await window.getByRole('menuitem', { name: 'Settings' }).click();
  await expect.poll(() => window.title()).toBe('Settings');
  const started = () =>
    services.accountOf('user_mika').sessions.filter(({ title }) => title === 'Sort the harbours');
  await expect.poll(() => started().length).toBe(1);
  const deleted = started().map(({ id }) => id);
  await phoneOf(services).deleteSessions(deleted);
  const isListed = () =>
    window.evaluate(async ([id]) => {
      const rows = await globalThis.window.noriva.agents.listConversations();
      return rows.some(({ sessionId }) => sessionId === id);
    }, deleted);
  await expect.poll(isListed).toBe(false);
  // The window reads its lists after the core, and shows none of them behind the settings.
  await window.waitForTimeout(3000);
  await window.keyboard.press('Escape');
  await beside.getByText('count the berths').first().waitFor();
  expect(await window.getByRole('tab').allInnerTexts()).toEqual(['count the berths']);
});
