import { expect } from 'vitest';
import { handOffToClaude } from '../../standins/services/accounts/mika/reply-facts.ts';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { addChatOf } from './card-stories.ts';
import { AT_WORK, addCrewChat, CREW } from './crew-story.ts';
import { feedOf, openChat, question, write } from './long-chat.ts';

test('agents and threads have their rows, and a card is found again far back', async ({
  start,
  services,
}) => {
  addCrewChat(services);
  addChatOf(services, 'Slow going', [
    {
      you: 'Who looks into it?',
      reply: 'He does.',
      facts: { actionReceipts: [handOffToClaude(namedId('slow tests'))] },
    },
    ...Array.from({ length: 210 }, (_, place) => ({
      after: 1 + place / 20,
      you: `Question ${place + 1}`,
      reply: 'Not yet.',
    })),
  ]);
  const window = await signedInWindow(await start());
  const feed = feedOf(window);

  await openChat(window, CREW);
  await feed.getByText(/^Meeting ended · /).waitFor();
  const fold = feed.getByRole('button', { name: /2 messages/, expanded: false });
  await fold.waitFor();
  expect(await feed.getByText('Semicolons.', { exact: true }).count()).toBe(0);
  await fold.click();
  await feed.getByText('Commas or semicolons?').waitFor();
  await feed.getByText('Semicolons.', { exact: true }).waitFor();
  await feed.locator('[data-sent-to]', { hasText: 'Add the winter price' }).waitFor();
  await feed.getByText('The column is there, on staging.').waitFor();
  await feed.getByText('Automatic follow-ups stopped').waitFor();
  await feed.getByText('is working').locator('..').getByRole('button').click();
  await window.locator('#companion-pane').waitFor();
  await window.getByRole('tab', { name: AT_WORK }).waitFor();

  // The thread beside is remembered with its card, which lies two pages back.
  await openChat(window, 'Slow going');
  const earlier = feed.getByRole('button', { name: 'Show earlier' });
  await earlier.click();
  await question(window, 50).waitFor();
  await earlier.click();
  const card = feed.locator('[id^="handoff-"]');
  await card.click();
  await window.locator('#companion-pane').waitFor();
  await window.reload();
  await expect
    .poll(() => card.evaluate((element) => element.getBoundingClientRect().top / innerHeight))
    .toSatisfy((share: number) => share > 0 && share < 1);
});

test('a used-up week holds a message back until the plan has room again', async ({ start, services }) => {
  const account = services.accountOf('user_mika');
  account.plan = { ...account.plan, aiWeekPercent: 100 };
  const window = await signedInWindow(await start());
  const field = window.getByRole('textbox', { name: 'Message Noriva' });
  const card = window.getByRole('status').filter({ hasText: 'You’ve used this week’s Noriva AI' });
  await window.locator('[aria-placeholder^="Noriva AI is back"]').waitFor();

  await write(window, 'Say there is room');
  await card.waitFor();
  expect(await field.innerText()).toContain('Say there is room');
  expect(services.chat.received).toEqual([]);

  account.plan = { ...account.plan, aiWeekPercent: 85 };
  await field.press('Enter');
  await feedOf(window).getByText('there is room', { exact: true }).waitFor();
  await card.waitFor({ state: 'detached' });

  // Little is left, which is said once a week.
  const warning = window.getByRole('status').filter({ hasText: '85%' });
  await warning.getByRole('button').click();
  await warning.waitFor({ state: 'detached' });
  await window.reload();
  await window.getByRole('main').getByRole('button', { name: /85%/ }).waitFor();
  expect(await warning.count()).toBe(0);
});
