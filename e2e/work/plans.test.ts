import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import { eventText } from '../../main/conversation/events/session-event.ts';
import type { Services } from '../../standins/services/services.ts';
import { shareExampleProject } from '../agents/example-project.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { askForPlan, holdLastStep } from './planning.ts';

const MIKA = 'user_mika';
const APPROVE = 'POST /agents/desktop/plans/{planId}/approve';

const button = (place: Locator, name: string | RegExp) => place.getByRole('button', { name, exact: true });
/**
 * The text matches as a part and regardless of case, and the first match is taken. Steps with
 * similar words therefore need a text that tells them apart.
 */
const item = (place: Locator, text: string) => place.getByRole('listitem').filter({ hasText: text }).first();

/** Who got each step of the newest plan, and in which words. */
function handedOver(services: Services) {
  const { plans, events } = services.accountOf(MIKA);
  // Gives undefined if there is no plan, and undefined in a step's place until its conversation
  // has a first event, so a poll goes on until every step is handed over.
  return plans.at(-1)?.steps.map(({ provider, conversationId = '' }) => {
    const [first] = events[conversationId] ?? [];
    return first && `${provider}: ${eventText(first.content)}`;
  });
}

test('a plan is edited and sent, answered in the tray, tried again where it failed, and stopped', async ({
  start,
  services,
}) => {
  const application = await start({ platform: 'darwin' });
  const window = await signedInWindow(application);
  await shareExampleProject({ application, window, services });
  const plan = await askForPlan(window, ['Run the tests', 'Go wrong', 'Take your time']);
  const tray = window.getByRole('region', { name: 'Agent work' });

  // A refusal leaves the draft with what was changed in it.
  const brief = button(item(plan, 'Run the tests'), /^What Claude will get/);
  // The brief can be opened only once Edit was pressed. The locator is looked up at each use and
  // so finds it after that.
  expect(await brief.count()).toBe(0);
  await button(plan, 'Edit').click();
  await brief.click();
  await button(item(plan, 'Run the tests'), 'Leave out: Delete nothing.').click();
  await button(plan, 'Change the agent for Take your time').click();
  await plan.getByRole('menuitem', { name: 'Codex' }).click();
  // Nothing is chosen again between this refusal and the second Send, so what is handed over below
  // proves that the card kept the changes.
  services.disturb(APPROVE, { status: 400 });
  await button(plan, 'Send').click();
  await plan.getByRole('alert').waitFor();
  // Set before the plan is accepted, so that the hold is in place when the last step's turn comes.
  holdLastStep(services, 'The tables may be out of date');
  await button(plan, 'Send').click();
  // The second half of a double click finds another button there.
  await button(plan, 'Stop').dispatchEvent('click', { detail: 2 });

  // Also shows that the second click above hasn't stopped the plan.
  await plan.getByText('0 of 3 done').waitFor();
  await item(tray, 'Go wrong').getByText('Waits for step 1').waitFor();
  await button(item(tray, 'Run the tests'), 'Always allow npm test').waitFor();
  await button(item(tray, 'Run the tests'), 'Allow once').click();
  await plan.getByText('1 of 3 done').waitFor();

  await item(tray, 'Go wrong').getByText('Could not finish').waitFor();
  // Retried in the tray but allowed on the card: an answer in either place counts for the same
  // step.
  await button(item(tray, 'Go wrong'), 'Retry').click();
  await button(item(plan, 'Go wrong'), 'Allow once').click();
  await plan.getByText('2 of 3 done').waitFor();

  await item(plan, 'Take your time').getByText('The tables may be out of date').waitFor();
  await button(item(tray, 'Take your time'), 'Start anyway').click();
  await item(plan, 'Take your time')
    .getByText(/^Working · 0:\d\d$/)
    .waitFor();
  // The limit was left out of the first step alone, so the other two still carry it, and only the
  // last one has its agent changed.
  expect(handedOver(services)).toEqual([
    'claude: Run the tests',
    'codex: Go wrong\n\nLimits: Delete nothing.',
    'codex: Take your time\n\nLimits: Delete nothing.',
  ]);
  await button(plan, 'Stop').click();
  await item(plan, 'Take your time').getByText('Stopped').waitFor();
  await item(tray, 'Take your time').getByText('Stopped').waitFor();
  expect(
    services
      .accountOf(MIKA)
      .turns.map(({ text }) => text)
      .join(),
  ).not.toContain('Take your time');

  // A stopped step can be tried again, and it brings the count from 2 to 3.
  await button(item(plan, 'Take your time'), 'Retry').click();
  await button(item(plan, 'Take your time'), 'Allow once').click();
  await plan.getByText('3 of 3 done').waitFor();

  // What the plan no longer has can't keep it from being sent.
  const outdated = await askForPlan(window, ['Look at the moon']);
  await button(outdated, 'Edit').click();
  await button(outdated, /^What Claude will get/).click();
  await button(outdated, 'Leave out: Delete nothing.').click();
  services.disturb(APPROVE, { status: 400, detail: { code: 'invalid_exclusion' } });
  await button(outdated, 'Send to Claude').click();
  // The button is back because the refused omission was dropped from the card. The next attempt
  // therefore goes through, with the limit in the words that Claude gets.
  await button(outdated, 'Leave out: Delete nothing.').waitFor();
  await button(outdated, 'Send to Claude').click();
  await expect
    .poll(() => handedOver(services))
    .toEqual(['claude: Look at the moon\n\nLimits: Delete nothing.']);

  // What was changed on the card counts wherever the plan is answered, also once the page has ended.
  const ask = await askForPlan(window, ['Look at the tide']);
  await button(ask, 'Edit').click();
  await button(ask, /^What Claude will get/).click();
  await button(ask, 'Leave out: Delete nothing.').click();
  await button(ask, 'Change the agent for Look at the tide').click();
  await ask.getByRole('menuitem', { name: 'Codex' }).click();
  // The button's new name tells that the change of agent was taken before the page is left.
  await button(ask, 'Send to Codex').waitFor();
  await window.getByRole('navigation').getByRole('button', { name: 'To Do' }).first().click();
  await window.reload();
  // Fits both forms of the count, as in 1 needs you and 2 need you.
  const list = window.getByRole('region', { name: /^\d+ needs? you$/ });
  await button(list, /^\d+ needs? you$/).click();
  const question = item(list, 'Look at the tide');
  await question.getByText('Hand this to Codex').waitFor();
  services.disturb(APPROVE, { status: 400 });
  await button(question, 'Yes').click();
  await question.getByRole('alert').waitFor();
  await button(question, 'Yes').click();
  await question.waitFor({ state: 'detached' });
  // Codex, and no limit: both changes made on the card have outlived the reload and the refusal.
  await expect.poll(() => handedOver(services)).toEqual(['codex: Look at the tide']);
});

test('without drafts a plan is approved, and what its card would warn of is allowed nowhere else', async ({
  start,
  services,
}) => {
  // Switched off before the start, so the application never sees the account with drafts.
  services.accountOf(MIKA).flags['experimental.proposals'] = false;
  const application = await start({ platform: 'win32' });
  const window = await signedInWindow(application);
  await shareExampleProject({ application, window, services });
  const plan = await askForPlan(window, ['Deploy it', 'Take your time']);
  await button(plan, 'Approve').click();
  await plan.getByText('0 of 2 steps · working').waitFor();
  await item(plan, 'Take your time').getByText('Starts after step 1').waitFor();
  await item(plan, 'Deploy it').getByText('Needs you').waitFor();
  // Stays unanswered for now: the list further down has to lead back to this card.
  const ask = await askForPlan(window, ['Run the tests']);

  const tray = window.getByRole('region', { name: 'Agent work' });
  await button(tray, /^\d+ more$/).click();
  await item(tray, 'Deploy it').getByText('Needs your OK').waitFor();
  // One button of whatever name and Review, but nothing that allows the step from here: that takes
  // a look at the card first. The texts are read without waiting, so the line above waits for the
  // row.
  expect(await item(tray, 'Deploy it').getByRole('button').allInnerTexts()).toEqual([
    expect.any(String),
    'Review',
  ]);
  await window.keyboard.press('Escape');
  await button(tray, /^\d+ more$/).waitFor();

  // What was stopped doesn't pass for done.
  const slow = ['Take your time in the north', 'Take your time in the south'];
  for (const step of slow) await button(await askForPlan(window, [step]), 'Yes').click();
  await button(tray, /^\d+ more$/).click();
  for (const step of slow) await item(tray, step).getByText('Working').waitFor();
  // Reaches the steps at work. Deploy it, which waits for an answer, is still in the list
  // afterwards.
  await button(tray, 'Stop all').click();
  for (const step of slow) await item(tray, step).getByText('Stopped').waitFor();

  await button(tray, /^\d+ need you$/).click();
  const list = window.getByRole('region', { name: /^\d+ need you$/ });
  await button(list, /Hand this to Claude/).click();
  // Matches only if the card itself has the focus, not something inside it. Its brief has to be
  // still folded.
  await ask.and(window.locator(':focus')).waitFor();
  await ask.getByRole('button', { name: /^What Claude will get/, expanded: false }).waitFor();
  await askForPlan(window, ['Paint the pier']);
  await button(tray, /^\d+ need you$/).click();
  await button(item(list, 'Run the tests'), 'Yes').click();
  // Once a question is answered, the next one may move under the pointer, and the second half of a
  // double click would hit it. Such a click mustn't count, or there would be no question left to
  // answer with No.
  await button(item(list, 'Paint the pier'), 'Yes').dispatchEvent('click', { detail: 2 });
  await button(item(list, 'Paint the pier'), 'No').click();
  await item(list, 'Paint the pier').waitFor({ state: 'detached' });
  // The accepted step now asks for leave to run its command, in the same list.
  await button(item(list, 'npm test'), 'Allow once').click();
  await item(list, 'Run the tests').waitFor({ state: 'detached' });

  // The list keeps to the same rule as the tray: the step can't be allowed here, and Review leads
  // to where the command can be read.
  expect(await item(list, 'Deploy it').getByRole('button').allInnerTexts()).toEqual([
    expect.any(String),
    'Review',
  ]);
  await button(item(list, 'Deploy it'), 'Review').click();
  await window.getByText('rsync -a data/').first().waitFor();
});
