import type { Locator } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { test } from '../application.ts';
import { addChatOf } from '../chat/card-stories.ts';
import { buildGallery } from '../kit/built-gallery.ts';
import { keptDrafts, signedInWindow, signIn, signOut } from '../person.ts';

const CREATE = 'POST /agents/scheduled-tasks';
const CHANGE = 'PATCH /agents/scheduled-tasks/{taskId}';

/**
 * Measured inside the page, against the window's own height and only vertically. Both comparisons
 * are strict: in a window 800 high, an element from 10 to 790 counts, but one that begins at 0 or
 * is taller than the window doesn't.
 */
const isInView = (element: Locator) =>
  element.evaluate((shown) => {
    const { top, bottom } = shown.getBoundingClientRect();
    return top > 0 && bottom < innerHeight;
  });
/**
 * A string has to be the button's whole name, so More doesn't also find a longer name with that
 * word in it. Playwright ignores exact for a regular expression, which has to bring its own
 * anchors.
 */
const button = (place: Locator, name: string | RegExp) => place.getByRole('button', { name, exact: true });

test('an automation is made, tried, paused and deleted, and another gets a new schedule', async ({
  start,
  services,
}) => {
  const account = services.accountOf('user_mika');
  // Searches the account afresh at each call, so that a poll sees later changes. It gives
  // undefined when no title matches, which is what the polls after a deletion wait for.
  const stored = (title: string) => account.automations.find((each) => each.title === title);
  const [friday] = account.automations;
  // A copy whose schedule the view can't put into its own fields: the recurrence isn't of the form
  // weekly:mon:08:30 that is saved further down, and Mars is no time zone. It has to be listed as
  // a custom schedule, without a button to edit it.
  if (friday)
    account.automations.push({
      ...friday,
      id: 'odd',
      title: 'Odd',
      recurrence: '0 9 * * 1',
      timezone: 'Mars',
    });

  const workCard = {
    version: 1,
    kind: 'automation',
    point: 'done',
    title: 'Decisions',
    at: new Date().toISOString(),
    runSessionId: namedId('friday run'),
  };
  // Five replies of twenty paragraphs each push the card, which is in the first reply, far out of
  // view. Without them the visits at the end of the test would find it without scrolling.
  const more = Array.from({ length: 5 }, () => ({ you: 'Go on', reply: 'And so on.\n\n'.repeat(20) }));
  addChatOf(services, 'Fridays', [{ you: 'Well?', reply: 'Done.', facts: { workCard } }, ...more]);
  const sessionId = namedId('Fridays');
  const run = account.events[sessionId]?.find(({ customMetadata }) => customMetadata?.workCard);
  // Ties the last run to the chat and to the very event that has the card, which the Last run
  // button has to lead to. It is done before the application starts, so that the first load has it
  // already.
  if (friday?.lastRun) Object.assign(friday.lastRun, { sessionId, cardEventId: run?.id });

  const window = await signedInWindow(await start({ platform: 'darwin' }));
  await window.getByRole('navigation').getByRole('button', { name: 'Automations' }).click();
  const view = window.getByRole('region', { name: 'Automations', exact: true });
  // The name matches as a part, so a row is found by its title alone, or by title and details
  // together where the details are what is checked.
  const row = (title: string) => view.getByRole('option', { name: title });
  const sheet = window.getByRole('dialog', { name: 'New automation' });
  // The item is looked up from the window and not from the view, so it is found wherever in the
  // page the menu is attached.
  async function choose(item: string) {
    await button(view, 'More').click();
    await window.getByRole('menuitem', { name: item }).click();
  }

  await row('Odd Custom schedule').click();
  await view.getByRole('definition').getByText('Custom schedule').waitFor();
  // count() answers at once, without waiting. The details are therefore awaited first, or zero
  // could just mean that nothing was drawn yet.
  expect(await button(view, /^Schedule/).count()).toBe(0);

  await button(view, 'New automation').click();
  await sheet.getByLabel('Instructions').fill(' Thank everybody\nwho spoke ');
  // Who lands in another place before it is finished writes on there.
  const system = await window.context().newCDPSession(window);
  for (const timezoneId of ['Pacific/Kiritimati', '']) {
    await system.send('Emulation.setTimezoneOverride', { timezoneId });
    // Changing the emulated zone moves no focus, so the event plays the part of a user who comes
    // back to the window.
    await window.evaluate(() => dispatchEvent(new Event('focus')));
    // requestAnimationFrame serves as the promise's executor and so gets resolve as its callback:
    // the promise ends with the next frame.
    await window.evaluate(() => new Promise(requestAnimationFrame));
  }
  await sheet.getByLabel('Date').fill('2020-01-01');
  await sheet.getByRole('alert').getByText('That time has already passed').waitFor();
  expect(await button(sheet, 'Create').isEnabled()).toBe(false);
  // With this choice the past date no longer holds the sheet back, and the shortcut below can send
  // it.
  await sheet.getByLabel('Repeat').selectOption('After each session');

  // A refusal brings the sheet back as it was.
  services.disturb(CREATE, { status: 400 });
  await window.keyboard.press('Meta+Enter');
  await sheet.getByRole('alert').getByText('Couldn’t create the automation').waitFor();
  // The spaces around the words, typed above, are gone, while the line break between them stays.
  expect(await sheet.getByLabel('Instructions').inputValue()).toBe('Thank everybody\nwho spoke');
  // Held before the click, so that the row can be seen while the request is still unanswered: it
  // is there already but disabled, and takes its title from the first line of the instructions.
  const answer = services.hold(CREATE);
  await button(sheet, 'Create').click();
  await view.getByRole('option', { name: 'Thank everybody', disabled: true }).waitFor();
  await answer.arrived;
  answer.release();
  // A title that couldn't be saved stays in its field, and is saved the next time that this is left.
  services.disturb(CHANGE, { status: 503 });
  // The locator is looked up anew at each use and goes through the region's name, which is the old
  // title. It serves only until the save that renames the automation.
  const title = view.getByRole('region', { name: 'Thank everybody' }).getByLabel('Title');
  await title.fill('Thanks ');
  await title.press('Enter');
  await view.getByRole('alert').getByText('Couldn’t save the automation').waitFor();
  await expect.poll(() => title.inputValue()).toBe('Thanks');
  await title.press('Enter');
  // Finding it by the new title shows that the rename was saved, and the trigger shows that After
  // each session was stored when it was made.
  await expect.poll(() => stored('Thanks')?.trigger).toBe('session_notes_ready');

  // Instructions that couldn't be saved wait for their author, who has gone on by then.
  const instructions = view.getByRole('textbox', { name: 'Instructions' });
  services.disturb(CHANGE, { status: 503 });
  await instructions.fill('Thank everybody\nby name');
  // Choosing another row leaves the field, and that sends the save. The refusal therefore arrives
  // when another automation is on the screen.
  await row('What did I promise?').click();
  await view.getByRole('alert').getByText('Couldn’t save the automation').waitFor();
  await row('Thanks').click();
  await expect.poll(() => instructions.inputValue()).toBe('Thank everybody\nby name');
  // Leaving the field a second time sends the kept words again, now without a refusal.
  await row('What did I promise?').click();
  await expect.poll(() => stored('Thanks')?.prompt).toBe('Thank everybody\nby name');
  await row('Thanks').click();
  // Whoever takes them back doesn't find them there again.
  services.disturb(CHANGE, { status: 503 });
  await instructions.fill('Insult everybody');
  // Escape leaves the field and still tries to save, as the alert below shows. The refused words
  // are then held back like those before.
  await instructions.press('Escape');
  await view.getByRole('alert').getByText('Couldn’t save the automation').waitFor();
  // These words are the same as the stored ones, so going back to them has to drop the refused
  // ones too, or the row would show the insult when it is opened again.
  await instructions.fill('Thank everybody\nby name');
  await row('What did I promise?').click();
  await row('Thanks').click();
  expect(await instructions.inputValue()).toBe('Thank everybody\nby name');

  await choose('Try on my last session');
  await view.getByRole('status').getByText('Started on your last session').waitFor();
  await expect.poll(() => account.norivaRuns.length).toBe(1);
  // Puts the end of the run into the past, so that the test needn't wait for it.
  for (const run of account.norivaRuns) run.endsAt = 0;
  await row('What did I promise?').click();
  await view.getByRole('region', { name: 'Runs' }).getByText('1 offered · 0 started').waitFor();
  // Moves to the row above, which has to be Thanks: the switch below belongs to it.
  await window.keyboard.press('ArrowUp');
  await view.getByRole('region', { name: 'Runs' }).getByText('Done').waitFor();

  await view.getByRole('switch', { name: 'Run Thanks' }).click();
  await row('Thanks After each session · Paused').waitFor();
  await expect.poll(() => stored('Thanks')?.status).toBe('paused');

  const confirm = () => button(window.getByRole('alertdialog'), 'Delete').click();
  services.disturb('DELETE /agents/scheduled-tasks', { status: 400 });
  await choose('Delete…');
  await confirm();
  await view.getByRole('alert').getByText('Couldn’t delete the automation').waitFor();
  await row('Thanks').click();
  await choose('Delete…');
  await confirm();
  await expect.poll(() => stored('Thanks')).toBeUndefined();
  // Once the chosen automation is gone, the view goes on to the one that stood beneath it.
  await view.getByRole('region', { name: 'What did I promise?' }).waitFor();

  await button(view, '1 ended automation').click();
  await button(view, 'Clear').click();
  await expect.poll(() => stored('Look for flights to Hiroshima')).toBeUndefined();

  await row('What we decided this week').click();
  await button(view, /^Schedule: Every Friday/).click();
  // Nothing has been changed yet, so there is nothing to save.
  expect(await button(view, 'Save').isEnabled()).toBe(false);
  await view.getByLabel('Weekday').selectOption('Monday');
  await view.getByLabel('Time', { exact: true }).fill('08:30');
  await button(view, 'Save').click();
  // Both fields end up in one string: Monday and 08:30 give weekly:mon:08:30. The time zone is
  // stored beside it.
  await expect
    .poll(() => stored('What we decided this week'))
    .toMatchObject({ recurrence: 'weekly:mon:08:30', timezone: 'Europe/Lisbon' });

  const lastRun = view.getByRole('region', { name: 'Last run' }).getByRole('button');
  const beside = window.locator('#companion-pane');
  // However far the reader has gone on from there, it leads to the run's card.
  for (let visits = 0; visits < 2; visits++) {
    await lastRun.click();
    await expect.poll(() => isInView(beside.getByRole('group', { name: 'Decisions' }))).toBe(true);
    await button(beside, 'Scroll to the latest').click();
    await button(beside, 'Scroll to the latest').waitFor({ state: 'detached' });
  }
  await beside.getByText(/Every Monday · 8:30/).waitFor();
});

test('a refusal that comes after its screen was left keeps the words, but not past a sign-out', async ({
  start,
  services,
}) => {
  const account = services.accountOf('user_mika');
  const known = account.automations;
  const unread = account.sessions.find(({ title }) => title?.startsWith('Write the winter'));
  const lastRun = known[0]?.lastRun;
  // Leads the last run to a chat with an unread reply, from which the row gets the New reply label
  // awaited below.
  if (lastRun && unread) lastRun.sessionId = unread.id;
  // This refusal has to outlast several requests, since the page tries again by itself.
  // services.calm() ends it.
  services.disturb('GET /agents/scheduled-tasks', { status: 400 }, 100);
  const window = await signedInWindow(await start({ platform: 'win32' }));
  const go = (name: string) => window.getByRole('navigation').getByRole('button', { name }).first().click();
  const view = window.getByRole('region', { name: 'Automations', exact: true });
  const instructions = window.getByRole('dialog').getByLabel('Instructions');
  /** What the next page finds. The last words of one that loads again may be lost. */
  const kept = () => keptDrafts(window);
  async function openSheet() {
    await go('Automations');
    await button(view, 'New automation').click();
  }
  // Sends the sheet while the account seems full: each automation with a trigger is there three
  // times, the others not at all. The true list is back as soon as the request has arrived, so
  // other reads find it again. The answer is released only after leave() has ended, so the refusal
  // meets a page that has moved on.
  async function refuseAfter(leave: () => Promise<void>) {
    const answer = services.hold(CREATE);
    account.automations = known.flatMap((each) => (each.trigger ? [each, each, each] : []));
    await window.keyboard.press('Control+Enter');
    await answer.arrived;
    account.automations = known;
    await leave();
    answer.release();
  }

  await go('Automations');
  await view.getByText('Couldn’t load your automations').waitFor();
  services.calm();
  // The page may be quicker, which tries again by itself.
  await button(view, 'Try again')
    .click({ timeout: 3000 })
    .catch(() => {});
  await view.getByRole('option', { name: 'What we decided' }).getByLabel('New reply').waitFor();

  await openSheet();
  await instructions.fill('Thank everybody');
  await window.getByLabel('Repeat').selectOption('After each session');
  await refuseAfter(() => go('Files'));
  await expect
    .poll(async () => {
      // The refusal may arrive after the sheet was opened, so each attempt closes it and opens it
      // anew. The poll ends as soon as the words are there, before another Escape could give them
      // up.
      await window.keyboard.press('Escape');
      await openSheet();
      return instructions.inputValue();
    })
    .toBe('Thank everybody');
  await window.getByRole('dialog').getByRole('alert').getByText('You already have 3 automations').waitFor();
  // As another language does, and the start after a quit.
  await expect.poll(kept).toContain('Thank everybody');
  await window.reload();
  await openSheet();
  expect(await instructions.inputValue()).toBe('Thank everybody');
  // So does what is still being written, until its author gives it up.
  const title = window.getByRole('dialog').getByLabel('Title');
  // Typed without a click into the field: the sheet has to open with the focus in Instructions and
  // the caret behind the words.
  await window.keyboard.type(' who spoke');
  expect(await instructions.inputValue()).toBe('Thank everybody who spoke');
  await title.fill('Thanks');
  await expect.poll(kept).toContain('Thanks');
  await window.reload();
  await openSheet();
  expect(await instructions.inputValue()).toBe('Thank everybody who spoke');
  expect(await title.inputValue()).toBe('Thanks');

  // Here the refusal comes after the user has signed out, so its words mustn't turn up for whoever
  // signs in next.
  await refuseAfter(() => signOut(window));
  await signIn(window);
  await openSheet();
  expect(await instructions.inputValue()).toBe('');
  await instructions.fill('Thank nobody');
  // Closing the sheet with Escape gives the words up, unlike a reload.
  await window.keyboard.press('Escape');
  await openSheet();
  expect(await instructions.inputValue()).toBe('');

  // It is nobody's wish that a sign-in ends by itself.
  await instructions.fill('Thank the ferry');
  services.disturb(CREATE, { status: 401 });
  // The request for a new token is refused too, so the sign-in can't be renewed and ends. The
  // words have to outlive that, unlike a sign-out that was asked for.
  services.disturb('POST /v1/client/sessions/{id}/tokens', { status: 401 });
  await window.keyboard.press('Control+Enter');
  await window.getByText('Your sign-in ended. Sign in again to continue.').waitFor();
  await signIn(window);
  await openSheet();
  expect(await instructions.inputValue()).toBe('Thank the ferry');
});

test('beside a session, a pane closes only when its automation is really deleted', async () => {
  const gallery = await buildGallery();
  // Registered right after the gallery is built, so that it is closed even if a later step fails.
  onTestFinished(gallery.close);
  const page = await gallery.look('automations');
  const runs = page.getByRole('region', { name: 'Automations', exact: true });
  const banner = page.getByText('This session’s run: Done');
  async function remove() {
    await page.getByRole('button', { name: 'More' }).click();
    await button(page.getByRole('alertdialog'), 'Delete').click();
  }

  await banner.waitFor();
  await button(runs, 'Add an automation').click();
  // The limit is told as soon as the sheet opens, before anything is sent.
  await page.getByText('You already have 3 automations').waitFor();
  expect(await page.getByLabel('Repeat').inputValue()).toBe('once');
  await page.keyboard.press('Escape');

  // The gallery refuses the first deletion, and the second one goes through. Only then may the
  // banner of the session's run disappear.
  await remove();
  await page.getByRole('alert').getByText('Couldn’t delete the automation').waitFor();
  await remove();
  await banner.waitFor({ state: 'detached' });
  await runs.getByRole('button').first().click();
  await page.getByText('This automation was deleted.').waitFor();

  // Nothing tells of a run's end: it is asked for.
  await runs.getByText('Waiting for your approval').waitFor();
});
