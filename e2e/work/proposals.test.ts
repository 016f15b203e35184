import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { proposalOf } from '../../main/conversation/proposals/proposals.ts';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { putRow, rowWith } from '../../standins/services/back-end/rows.ts';
import type { Services } from '../../standins/services/services.ts';
import { shareExampleProject } from '../agents/example-project.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { phoneOf } from '../phone.ts';
import { addFollowUps, todoIdOf } from './follow-ups.ts';

const MIKA = 'user_mika';
const SYNC = 'GET /sessions/inbox-items/sync';
const START = 'POST /sessions/inbox-items/proposals/start';
const DISMISS = 'POST /sessions/inbox-items/proposals/dismiss';

const button = (place: Locator | Page, name: string | RegExp) =>
  place.getByRole('button', { name, exact: true });
const draftOf = (window: Page, words: string) =>
  window.getByRole('group', { name: 'Waiting for you to send' }).filter({ hasText: words });
const todoOf = (services: Services, id: string) => rowWith(services.accountOf(MIKA).todos, id);
/**
 * Reads the account's row anew at each call, so call it after the change you want to see. The
 * result can be undefined, which is why callers use `?.` or a fallback.
 */
const stored = (services: Services, id: string) => proposalOf(todoOf(services, id).metadata.proposal);

/**
 * Two buttons named "Edit" are pressed in turn: the one on the draft opens a region that bears the
 * proposal's title, and the one inside that region makes its lines editable. Pass the exact title,
 * since the region is found by it.
 */
async function inspect(window: Page, draft: Locator, title: string): Promise<Locator> {
  await button(draft, 'Edit').click();
  const inspector = window.getByRole('region', { name: title, exact: true });
  await button(inspector, 'Edit').click();
  return inspector;
}

test('a proposal is edited, given to an agent, started once and followed to its end', async ({
  start,
  services,
}) => {
  const title = 'Write the release notes for 2.4';
  const todoId = namedId('todo release notes');
  const application = await start({ platform: 'darwin' });
  const window = await signedInWindow(application);
  await shareExampleProject({ application, window, services });
  await window.getByRole('textbox', { name: 'Message Noriva' }).click();
  await window.keyboard.insertText('What do you propose?');
  await window.keyboard.press('Enter');
  const draft = draftOf(window, 'that a harbour master understands');
  const inspector = await inspect(window, draft, title);
  // `count()` doesn't wait, so this must come after `inspect`, which has already found the draft.
  // The line is left out of the draft but is there in the inspector, where it is removed further
  // down.
  expect(await draft.getByText('The same text in Japanese').count()).toBe(0);

  // A refused line keeps its words, and the start back.
  const firstLine = inspector.getByRole('textbox').first();
  services.disturb('PATCH /sessions/inbox-items/{itemId}/proposal', {
    status: 409,
    detail: { code: 'line_too_long' },
  });
  await firstLine.fill('Run the tests first.');
  await firstLine.press('Enter');
  await inspector.getByRole('alert').getByText('That line is too long.').waitFor();
  await button(inspector, 'Start this one').click();
  await inspector.getByRole('alert').getByText('A change wasn’t saved.').waitFor();
  // No Enter follows: moving on to the next click has to be enough to save these words. The final
  // check finds "Eighty words." as the one line left in `done_when`.
  await firstLine.fill('Eighty words.');
  await button(inspector, 'Remove: The same text in Japanese for Setouchi.').click();

  await button(inspector, `Change who does ${title}`).click();
  await inspector.getByRole('radio', { name: /^Claude/ }).click();
  await inspector.getByText(/ · you picked$/).waitFor();
  await inspector.getByRole('button', { name: 'Instructions for Claude', expanded: false }).waitFor();
  await button(inspector, `Change who does ${title}`).click();
  await inspector.getByRole('radio', { name: 'tide-tables' }).click();
  await inspector.getByText(/^tide-tables on /).waitFor();

  // The limit is never entered, and the library doesn't hear of it before the start.
  const sync = services.hold(SYNC);
  const starting = services.hold(START);
  await button(inspector, 'Add a line').last().click();
  await window.keyboard.insertText('No prices.');
  // The double click is the point: two quick presses must still make one session, which the count
  // of sessions with this title confirms below. The limit typed just before is still in its field
  // and has to go along.
  await button(draft, 'Send to Claude').dblclick();
  await starting.arrived;
  await draft.getByText('Starting…').waitFor();
  expect(await button(inspector, 'Starting…').isDisabled()).toBe(true);
  starting.release();
  sync.release();

  const row = window
    .getByRole('main')
    .getByRole('listitem')
    .filter({ has: button(window, title) });
  await row.getByText(/ready for your OK$/).waitFor();
  // The empty object keeps the destructuring from throwing when nothing is stored, so that the
  // comparison below fails with a readable difference instead.
  const { brief, by } = stored(services, todoId) ?? {};
  expect([by, ...[brief?.done_when, brief?.limits].map((lines) => lines?.map(({ text }) => text))]).toEqual([
    'claude',
    ['Eighty words.'],
    ['Nothing about the waiting list.', 'No prices.'],
  ]);
  expect(services.accountOf(MIKA).sessions.filter((session) => session.title === title)).toHaveLength(1);

  // The same work is shown in two places. Allowing it in the tray must bring both the tray's item
  // and the row in the main area to their end.
  const inTray = window
    .getByRole('region', { name: 'Agent work' })
    .getByRole('listitem')
    .filter({ hasText: title });
  await button(inTray, 'Allow once').click();
  await inTray.getByText('Done · click to read').waitFor();
  await row.getByText('Finished').waitFor();
});

test('a changed proposal asks for another look; one without a to-do takes its edits along', async ({
  start,
  services,
}) => {
  // The agenda's inspector later shows the first of these by its name, and the second, which
  // stands for a deleted file, as plain "File".
  const files = [namedId(' Release 2.4.md'), namedId('a deleted file')];
  const source = { kind: 'todo', sessions: [{ session_id: namedId('weekly planning') }], files };
  addFollowUps(services, 'Follow-ups', [
    [
      { title: 'Price list', task: 'Update the price list.' },
      { title: 'Winter letter', task: 'Write the winter letter.', inline: true },
      { title: 'Survey', task: 'Draft the survey.' },
      { title: 'Badges', task: 'Order the badges.' },
      { title: 'Agenda', task: 'Make the agenda.', proposal: { source } },
    ],
  ]);
  const window = await signedInWindow(await start({ platform: 'win32' }));
  await window.getByRole('navigation').getByText('Follow-ups', { exact: true }).click();
  const prices = draftOf(window, 'Update the price list');
  await prices.waitFor();

  // Keeps the window on the proposal it already shows while the account's row moves on to `rev:
  // 1`. The first "Send" therefore starts from an outdated proposal and is refused; after the
  // release the window shows "for 2027", and the second "Send" goes through.
  const sync = services.hold(SYNC);
  const todo = todoOf(services, todoIdOf('Price list'));
  const known = stored(services, todo.id);
  const proposal = { ...known, rev: 1, brief: { ...known?.brief, task: 'Update the price list for 2027.' } };
  putRow(services.accountOf(MIKA).todos, {
    ...todo,
    metadata: { proposal },
    updatedAt: new Date().toISOString(),
  });
  await button(prices, 'Send').click();
  await prices.getByRole('alert').getByText('This changed. Take another look, then start it.').waitFor();
  sync.release();
  await prices.getByText('for 2027').waitFor();
  await button(prices, 'Send').click();
  await prices.waitFor({ state: 'detached' });
  expect(stored(services, todo.id)).toMatchObject({ rev: 1, started_via: 'tap' });

  const survey = draftOf(window, 'Draft the survey');
  // Affects one call: the first "Not now" fails and leaves the draft in place, and the second
  // succeeds.
  services.disturb(DISMISS, { status: 400 });
  await button(survey, 'Not now').click();
  await survey.getByRole('alert').getByText('Couldn’t set this aside. Try again.').waitFor();
  await button(survey, 'Not now').click();
  await expect.poll(() => stored(services, todoIdOf('Survey'))?.dismissed_at).toBeDefined();
  await survey.waitFor({ state: 'detached' });

  const inspector = await inspect(window, draftOf(window, 'Write the winter letter'), 'Winter letter');
  await button(inspector, 'Play from 00:05').click();
  await button(inspector, 'Pause').click();
  // Two removals are tried. The first is carried out, the second refused because it would leave
  // the list empty, so `done_when` ends with `d2` alone.
  await button(inspector, /^Remove: A page/).click();
  await button(inspector, /^Remove: The same/).click();
  await inspector.getByRole('alert').getByText('Keep at least one thing you’ll get.').waitFor();
  await inspector.getByRole('textbox').first().press('Escape');
  await button(inspector, 'Add a line').last().click();
  // Left without Enter, like the limit in the first test, and expected in the stored brief after
  // `l1`.
  await window.keyboard.insertText('One page.');
  await button(inspector, 'Start this one').click();
  await inspector.waitFor({ state: 'detached' });
  expect(stored(services, todoIdOf('Winter letter'))?.brief).toMatchObject({
    done_when: [{ id: 'd2' }],
    limits: [{ id: 'l1' }, { text: 'One page.' }],
  });

  // What is deleted on the phone leaves nothing empty here, neither in the chat's place nor as a tab of the chat.
  const tab = window.getByRole('tab', { name: 'Weekly planning' });
  await button(draftOf(window, 'Order the badges'), 'Edit').click();
  await tab.waitFor();
  const badges = window.getByRole('region', { name: 'Badges', exact: true });
  await button(badges, 'Open Weekly planning').click();
  await badges.getByText('From Follow-ups').waitFor();
  // The deletion comes from another device while the to-do is open here. The window must fall back
  // to the list, recognised by the "Winter letter" button, and close the tab that came with the
  // to-do.
  await phoneOf(services).deleteInboxItem(todoIdOf('Badges'));
  await button(window.getByRole('main'), 'Winter letter').waitFor();
  await tab.waitFor({ state: 'detached' });

  await button(draftOf(window, 'Make the agenda'), 'Edit').click();
  const agenda = window.getByRole('region', { name: 'Agenda', exact: true });
  await tab.waitFor();
  await agenda.getByText('Release 2.4.md').waitFor();
  await agenda.getByText('File', { exact: true }).waitFor();
  // With its meeting beside it, it takes the chat's place.
  await button(agenda, 'Open Weekly planning').click();
  await agenda.getByText('From Follow-ups').waitFor();
  await button(agenda, 'Change who does Agenda').click();
  await agenda.getByRole('radio', { name: /^Someone else/ }).click();
  await agenda.waitFor({ state: 'detached' });
  await button(window.getByRole('main'), 'Winter letter').waitFor();
  // Doesn't wait, so it relies on the two waits before it, which show that the choice has taken
  // effect.
  expect(await draftOf(window, 'Make the agenda').count()).toBe(0);
  await tab.waitFor({ state: 'detached' });
});
