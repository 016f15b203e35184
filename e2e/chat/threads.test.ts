import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { eventText } from '../../main/conversation/events/session-event.ts';
import { handOffToClaude } from '../../standins/services/accounts/mika/reply-facts.ts';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { shareExampleProject } from '../agents/example-project.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { computerReady } from '../work/planning.ts';
import { addChatOf } from './card-stories.ts';
import { feedOf, openChat, write } from './long-chat.ts';

const button = (place: Locator, name: string | RegExp) => place.getByRole('button', { name, exact: true });
const card = (place: Locator, name: string | RegExp) => place.getByRole('group', { name, exact: true });
const fieldOf = (window: Page) => window.getByRole('textbox', { name: 'Message Noriva' });

function handingOff(you: string, thread: string, provider = 'claude') {
  const details = [
    { param: 'conversation_id', value: namedId(thread) },
    { param: 'provider', value: provider },
  ];
  const receipt = { ...handOffToClaude(''), details, handoffBrief: undefined };
  return { you, reply: 'It’s handed over.', facts: { actionReceipts: [receipt] } };
}

test('the cards of handed-off work lead to each other and to their threads, and act on them', async ({
  start,
  services,
}) => {
  const account = services.accountOf('user_mika');
  account.flags['experimental.proposals'] = false;
  addChatOf(services, 'Errands', [
    handingOff('The tests are slow', 'slow tests'),
    handingOff('They still are', 'slow tests'),
    handingOff('Ask Tovra', 'tovra', 'tovra'),
    handingOff('Shrink the pictures', 'site pictures', 'codex'),
  ]);
  const application = await start();
  const window = await signedInWindow(application);
  const feed = feedOf(window);
  const beside = window.locator('#companion-pane');
  await shareExampleProject({ application, window, services });
  await openChat(window, 'Errands');

  await button(feed, /Latest below/).click();
  const newest = card(feed, /nine minutes/);
  await newest.getByText('2 hand-offs in this chat').waitFor();
  await button(newest, /nine minutes/).click();
  await beside.getByRole('textbox').waitFor();
  await button(newest, /nine minutes/).click();
  await beside.waitFor({ state: 'detached' });

  await button(card(feed, 'Tovra'), 'Expand').click();
  await card(feed, 'Tovra').getByText('Finished', { exact: true }).waitFor();

  // Work that ran into a limit goes on when that has passed: once, and only until it is cancelled.
  const limited = card(feed, 'Smaller pictures on the website');
  await button(limited, 'Remind me').click();
  await limited.getByText('Reminder set').waitFor();
  const clock = await window.evaluateHandle(() => ({ now: Date.now }));
  await clock.evaluate(({ now }) => Object.assign(Date, { now: () => now() + 86_400_000 }));
  await button(limited, 'Continue').dblclick();
  await clock.evaluate(({ now }) => Object.assign(Date, { now }));
  await limited.getByText(/It starts when it's back/).waitFor();
  await button(limited, 'Cancel').click();
  await limited.getByText('Stopped', { exact: true }).waitFor();
  const said = account.events[namedId('site pictures')]?.map(({ content }) => eventText(content));
  expect(said?.filter((words) => words === 'Continue')).toHaveLength(1);

  // An agent's question is answered on its card, and what it changed opens from there.
  await write(window, 'Ask Claude to count the berths');
  const counting = card(feed, 'count the berths');
  await button(counting, 'Allow once').click();
  await counting.getByTitle('Show what changed').click();
  await window.getByText('- [x] count the berths').first().waitFor();
  await window.keyboard.press('Escape');

  // A plan is changed in words, and only in its own chat.
  await write(window, 'Plan to run the tests, then deploy it');
  await button(feed, 'Good response').nth(5).waitFor({ state: 'attached' });
  await button(feed, 'Modify').click();
  const invitation = window.getByRole('main').locator('[aria-placeholder="Say what to change…"]:focus');
  await invitation.waitFor();
  await openChat(window, 'Release notes for 2.4');
  await invitation.waitFor({ state: 'detached' });

  // From what needs the user, the chat opens at the plan, however much came after it.
  const taskId = services.chat.say('user_mika', namedId('Errands'), `Say ${'further '.repeat(300)}`);
  await expect.poll(() => account.chatTasks.find(({ id }) => id === taskId)?.status).toBe('completed');
  await button(window.getByRole('region', { name: 'Agent work' }), /^\d+ need you$/).click();
  const needs = window.getByRole('region', { name: /^\d+ need you$/ }).getByRole('listitem');
  await button(needs.filter({ hasText: 'Run the tests' }), 'Review').click();
  await feed.locator('[id^="plan-card-"]:focus').waitFor();
  await feed.getByText(/^further further/).waitFor();
  await button(window.getByRole('main'), 'Scroll to the latest').waitFor();
});

test('a to-do goes to another agent, and a new topic becomes the room of a message to two', async ({
  start,
  services,
}) => {
  const account = services.accountOf('user_mika');
  const title = 'Winter prices for each harbour';
  const workCard = {
    version: 1,
    kind: 'todo',
    point: 'handed_off',
    agent: 'codex',
    title,
    at: new Date().toISOString(),
    runSessionId: namedId('winter table'),
    inboxItemId: namedId('todo winter proposal'),
  };
  const asks = { ...workCard, point: 'needs_you', title: 'Harbours', summary: 'Which harbour?' };
  addChatOf(services, 'The price list', [
    { you: 'And the harbours?', reply: 'Codex asks.', facts: { workCard: asks } },
    { you: 'Who has it?', reply: 'Codex.', facts: { workCard } },
  ]);
  const window = await signedInWindow(await start());
  const feed = feedOf(window);
  await computerReady(window);
  await openChat(window, 'The price list');
  await card(feed, 'Harbours').getByText('Needs you · Which harbour?').waitFor();

  await button(card(feed, title), 'Change').click();
  await window.getByRole('menuitem', { name: /^Claude/ }).click();
  await window.locator('#companion-pane').getByRole('textbox', { name: 'Message Claude' }).waitFor();
  await card(feed, title).getByText('Stopped', { exact: true }).waitFor();

  await button(window.getByRole('navigation'), /^Main chat/)
    .first()
    .click();
  await button(window.getByRole('main'), 'New thread').click();
  await fieldOf(window).click();
  for (const agent of ['Claude', 'Codex']) {
    await fieldOf(window).pressSequentially(`@${agent}`);
    await window
      .getByRole('option', { name: new RegExp(`^${agent}`) })
      .first()
      .click();
  }
  await window.keyboard.insertText('Sort the harbours');
  await fieldOf(window).press('Enter');
  await feed.first().getByText('Sort the harbours').first().waitFor();
  const reached = () =>
    account.sessions.filter(
      ({ id, state }) =>
        state.agent && account.events[id]?.some((event) => eventText(event.content).includes('Sort the')),
    );
  await expect.poll(() => reached().length).toBe(2);
  const [room, ...otherRooms] = new Set(reached().map(({ state }) => state.parent));
  expect([room, otherRooms]).toEqual([expect.any(String), []]);
  await expect.poll(() => fieldOf(window).textContent()).not.toContain('Sort the');
});
