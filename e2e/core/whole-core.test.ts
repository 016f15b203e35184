/** What holds only when every area is in its place: all that a page may ask is answered, and an account leaves whole. */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { IpcEvent } from '../../main/bridge/tables/events.ts';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { test } from '../application.ts';
import { activeMeeting, meetingUnderWay } from '../meetings/recorded-meeting.ts';
import { accountOf, JONAS, signedInWindow, signIn, signOut } from '../person.ts';
import { type Belongings, everyRequest } from './every-request.ts';

/** The core failed by itself, or a check before the service turned the arguments down. */
const NOT_REACHED =
  /is not (a function|defined|iterable)|Cannot (read|set|destructure|access)|No handler|is unavailable\.$|^Invalid [\w -]+\.$/;

/** The person closes what these open. */
const OPEN_A_DIALOG = [
  'core.addMeetingApp',
  'files.download',
  'files.saveText',
  'files.saveTexts',
  'agents.attachments.pick',
  'agents.addFolder',
];
/**
 * These menus are closed with Escape in the page, unlike the dialogs, whose Cancel button is on
 * the desktop.
 */
const OPEN_A_MENU = ['files.share', 'activity.shareRecap', 'window.showMenu'];

/** These wait for a sign-in in the browser, until the request behind them calls it off. */
const CALLED_OFF = ['agents.signIn', 'auth.signInWithBrowser'];

function requestsIn(table: object, path: string[] = []): [channel: string, args: unknown[]][] {
  // An array marks the end of a path and holds the arguments, so a request without any still needs
  // an empty array. `{ files: { prepare: ['a'] } }` becomes `['files.prepare', ['a']]`.
  return Object.entries(table).flatMap(([name, entry]) =>
    Array.isArray(entry) ? [[[...path, name].join('.'), entry]] : requestsIn(entry, [...path, name]),
  );
}

/** What the page is told: the answer, or the words of the failure. */
function ask(
  window: Page,
  channel: string,
  args: unknown[] = [],
): Promise<{ answer?: unknown; failure?: string }> {
  return window.evaluate(
    async ([path, given]) => {
      // Walks from the bridge down to the operation, name by name. `reduce` also hands
      // `Reflect.get` the index as its receiver, which matters only to getters. A name that does
      // not exist throws here and fails the test, and does not come back as a `failure`.
      const operation = path.split('.').reduce(Reflect.get, Object(globalThis.window.noriva));
      // A rejection becomes an ordinary value, so the caller can go through many requests and
      // judge the failures afterwards.
      return operation(...given).then(
        (answer: unknown) => ({ answer }),
        ({ message }: Error) => ({ failure: message }),
      );
    },
    [channel, args] as const,
  );
}

async function thisComputer(window: Page): Promise<string> {
  const status = () => window.evaluate(() => globalThis.window.noriva.agents.getStatus());
  // The id is read only once the state is ready. Before that it may be missing and would come back
  // as an empty string.
  await expect.poll(status).toMatchObject({ state: 'ready' });
  return (await status()).thisMacId ?? '';
}

/** Answers the meeting once the words stand in its transcript. */
async function speakInMeeting({ control, desktop }: RunningApplication, window: Page, words: string) {
  // Each step needs the one before: the call brings up the offer to take notes, accepting it
  // starts the meeting, and the words are said only when the meeting has its session.
  await control('beginCall');
  await desktop.getByRole('button', { name: 'Take notes' }).click();
  await meetingUnderWay(window);
  const meeting = () => window.evaluate(() => globalThis.window.noriva.liveMeeting.get());
  await expect.poll(async () => (await meeting())?.sessionId).toBeDefined();
  await control('sayInCall', words);
  // An array has to match in length too, so the transcript must hold exactly this one line.
  await expect.poll(meeting).toMatchObject({ lines: [{ text: words }] });
  // The meeting is read afresh, as the poll hands nothing back. If it has ended meanwhile, the
  // test fails here.
  return (await meeting()) ?? expect.unreachable();
}

function idsOfMika(window: Page) {
  return window.evaluate(async () => {
    const { library, people, agents } = globalThis.window.noriva;
    const ids = (records: { id: string }[]) => records.map(({ id }) => id);
    // The person's own entry and the threads of `tovra` are left out, so the first id of each list
    // belongs to something else.
    return {
      recordings: ids(await library.listSessions('recording')),
      chats: ids(await library.listSessions('chat')),
      todos: ids(await library.listTodos(['open', 'waiting'])),
      files: ids(await library.listFiles()),
      people: ids((await people.list()).filter(({ isSelf }) => !isSelf)),
      threads: (await agents.listConversations())
        .filter(({ provider }) => provider !== 'tovra')
        .map(({ sessionId }) => sessionId),
    };
  });
}

/** Once the library has arrived. */
async function belongingsOfMika(window: Page) {
  const isEmpty = (ids: string[]) => ids.length === 0;
  // Waits until no kind is empty: with chats there but files still `[]`, it asks again. Callers
  // can then take the first of each kind.
  await expect.poll(async () => Object.values(await idsOfMika(window)).some(isEmpty)).toBe(false);
  return idsOfMika(window);
}

test('every request of a page reaches its service', async ({ start, home }) => {
  const application = await start({ platform: 'darwin' });
  const { desktop } = application;
  const window = await signedInWindow(application);
  const device = await thisComputer(window);
  const { recordings, todos, files, people, threads } = await belongingsOfMika(window);
  // The meeting stays under way while the requests are made, since some of them name it and its
  // first line.
  const { meetingId, lines } = await speakInMeeting(application, window, 'On Friday.');
  const folder = join(home, 'tides');
  mkdirSync(folder);
  writeFileSync(join(folder, 'tides.txt'), 'High water');
  const { lease, app } = await window.evaluate(async () => {
    const { core, coreUsage } = globalThis.window.noriva;
    const { meetingApps } = await core.getStatus();
    // Takes the first meeting application that has a path, because the requests need one.
    return { lease: await coreUsage.context(), app: meetingApps.find(({ path }) => path !== null) };
  });
  const own: Belongings = {
    lease: lease ?? expect.unreachable(),
    app: { bundleId: app?.bundleId ?? '', path: app?.path ?? '' },
    recording: recordings[0] ?? '',
    todo: todos[0] ?? '',
    file: files[0] ?? '',
    person: people[0] ?? '',
    thread: threads[0] ?? '',
    device,
    meeting: meetingId,
    line: lines[0]?.id ?? '',
    folder,
    path: join(folder, 'tides.txt'),
  };

  const outcomes = [];
  for (const [channel, args] of requestsIn(everyRequest(own))) {
    // Kept as a promise and not awaited at once, because a request that opens a dialog or menu is
    // answered only after the lines below have closed it.
    const outcome = ask(window, channel, args).then(({ failure = '' }) => ({ channel, failure }));
    outcomes.push(outcome);
    if (OPEN_A_DIALOG.includes(channel)) await desktop.getByRole('button', { name: 'Cancel' }).click();
    if (OPEN_A_MENU.includes(channel)) await window.getByRole('menu').press('Escape');
    // The requests go one at a time, except those that wait for a browser. They stay open while
    // the loop moves on to the request that calls them off, so the order of the table matters.
    if (!CALLED_OFF.includes(channel)) await outcome;
    // Or the sign-out would ask about it.
    if (channel === 'liveMeeting.end') await expect.poll(() => activeMeeting(window)).toBeNull();
  }
  // A failure is allowed if its words come from beyond the core's own checks. Only those that
  // match `NOT_REACHED` count, and an answer leaves an empty string, which does not match.
  expect((await Promise.all(outcomes)).filter(({ failure }) => NOT_REACHED.test(failure))).toEqual([]);
  // Also catches errors that the core printed without passing them on to the page.
  expect(application.complaints()).not.toMatch(/TypeError|ReferenceError/);
});

/** Everything that a page can read without naming it. */
const LISTS: [channel: string, ...args: unknown[]][] = [
  ['library.listSessions', 'recording'],
  ['library.listSessions', 'chat'],
  ['library.listTodos', ['open', 'working', 'waiting', 'done']],
  ['library.listFiles'],
  ['library.search', 'walrus'],
  ['library.activityCaptures', { includeRemoved: true }],
  ['cache.get', 'walrus'],
  ['people.list'],
  ['agents.listConversations'],
  ['automations.list'],
  ['core.getStatus'],
  ['conversation.movedOn'],
  ['dictation.getState'],
  ['dictation.history.list'],
  ['experiments.get'],
  ['liveMeeting.get'],
  ['needsYou.list'],
  ['threadOrder.get'],
  ['window.getState'],
];

const KEPT_NOTES = ['meeting-notes.json', 'meeting-sessions.json'];

function filesIn(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name));
}

/** The names of the files in which something can be read as it stands. */
function filesWith(pattern: RegExp, folder: string): string[] {
  return filesIn(folder)
    .filter((path) => {
      try {
        // Latin-1 gives each byte a character, so binary files can be searched for plain ASCII
        // words without decoding errors.
        return pattern.test(readFileSync(path, 'latin1'));
      } catch {
        // It has gone since the folder was listed.
        return false;
      }
    })
    .map((path) => basename(path));
}

test('after a sign-out amid a meeting, a dictation and a turn, the next account finds nothing of the first', async ({
  start,
  services,
  home,
}) => {
  const application = await start({ platform: 'darwin' });
  const { control, desktop } = application;
  const window = await signedInWindow(application);
  // Drops the failure and gives `undefined` for it, so the steps that matter are followed by a
  // wait for their effect.
  const answerTo = async (channel: string, ...args: unknown[]) => (await ask(window, channel, args)).answer;
  await thisComputer(window);
  // Read before the walrus file is attached, which is why `fileId` joins the traces separately.
  const own = await belongingsOfMika(window);
  const tovra = namedId('tovra');
  const badge = desktop.getByLabel('Badge');
  const banners = desktop.getByRole('article');
  // The badge has to be seen now, or its absence at the end would prove nothing.
  await badge.waitFor();

  // Whatever she leaves behind speaks of a walrus.
  await answerTo('cache.put', 'walrus', 'A walrus');
  const bytes = new TextEncoder().encode('The walrus file');
  const { id: fileId } = await window.evaluate(
    (given) =>
      globalThis.window.noriva.files.attachTodo({
        kind: 'pasted',
        name: 'a.txt',
        mime: 'text/plain',
        bytes: given,
      }),
    bytes,
  );
  await answerTo('files.prepare', fileId);
  await answerTo('agents.getConversation', tovra);
  await answerTo('window.setTabs', { tabs: [{ route: { section: 'todos' } }], active: 0 });
  // The replies below are sent to her connection, so it has to be open first.
  await expect.poll(() => services.chat.connections('user_mika')).toBe(1);
  // The very first reply never gets a banner: the system would ask.
  services.chat.say('user_mika', tovra, 'Say hello');
  // This file shows that the first reply has been dealt with, so the next one can get its banner.
  await expect.poll(() => filesIn(home).map((path) => basename(path))).toContain('notifications-asked');
  services.chat.say('user_mika', tovra, 'Say walrus');
  await banners.getByText('walrus').waitFor();

  const meeting = await speakInMeeting(application, window, 'Feed the walrus.');
  await answerTo('liveMeeting.editNotes', meeting.meetingId, 0, 'Notes on the walrus');
  await answerTo('account.transcriptionLanguage.set', 'sq');
  // The chosen language has to leave this entry in the experiments. Its name is one of the traces
  // looked for under the next account.
  await expect.poll(() => answerTo('experiments.get')).toHaveProperty('meetingNotes.liveTextUnavailable');
  // With the chat paused, the turn is still open at the sign-out. It is sent on only after the
  // next account is in.
  services.chat.pause();
  await answerTo('chat.send', namedId('main chat'), 'Say the walrus answers');
  // Makes sure the message has left the application, so that a turn is really under way.
  await expect.poll(() => services.chat.received.at(-1)?.message).toContain('walrus answers');
  await Promise.all([control('say', 'Dictated to a walrus'), control('pressToggleKey')]);
  await expect.poll(() => answerTo('dictation.getState')).toMatchObject({ phase: 'listening' });

  await signOut(window);
  // With a meeting under way the sign-out asks first, and goes on only after this button.
  await desktop.getByRole('button', { name: 'End Meeting and Sign Out' }).click();
  await window.getByLabel('Email').waitFor();
  // A handle keeps the array alive in the page, so each `jsonValue` below also shows the events
  // that came in since. The subscriptions stand before the next sign-in, to miss nothing sent
  // during it.
  const told = await window.evaluateHandle(
    (paths) => {
      const events: unknown[] = [];
      for (const path of paths) {
        const subscribe = path.split('.').reduce(Reflect.get, Object(globalThis.window.noriva));
        subscribe((payload: unknown) => events.push({ path, payload }));
      }
      return events;
    },
    Object.values(IpcEvent).map(({ path }) => path),
  );
  await control('endCall');
  await signIn(window, JONAS);
  await accountOf(window, 'Jonas Weber').waitFor();
  // Whatever the service held back for her turn is released while the other account is signed in,
  // which is when it could end up in the wrong place.
  services.chat.resume();
  await window.evaluate(() => globalThis.window.noriva.chat.send(undefined, 'Say welcome'));
  // Waits for a finished turn of the new account, so the checks below run after events have
  // demonstrably arrived.
  await expect.poll(async () => JSON.stringify(await told.jsonValue())).toContain('"completed"');

  const hers = [...Object.values(own).flat(), fileId, meeting.sessionId, 'walrus', 'liveTextUnavailable'];
  // Looks for each trace in the JSON of what was found. A missing trace falls back to the empty
  // string, which is in every text, so a set-up without an id fails the checks and does not slip
  // through.
  const ofHers = (found: unknown) => hers.some((trace = '') => JSON.stringify(found).includes(trace));
  const lists = await Promise.all(
    LISTS.map(async ([channel, ...args]) => ({ channel, ...(await ask(window, channel, args)) })),
  );
  // A list that fails counts too, as it would prove nothing about its content. The soft checks let
  // the test go on, so one run names every place where something is left.
  expect.soft(lists.filter((list) => list.failure || ofHers(list))).toEqual([]);
  expect.soft((await told.jsonValue()).filter(ofHers)).toEqual([]);
  // The lists cannot show what is reached only by id, so her file and her meeting are also asked
  // for by name.
  expect.soft(await ask(window, 'files.prepare', [fileId])).toHaveProperty('failure');
  expect.soft(await answerTo('liveMeeting.notesForSession', meeting.sessionId)).toBeNull();
  expect.soft([await badge.count(), await banners.count()]).toEqual([0, 0]);
  expect
    .soft(await desktop.getByRole('menu').allInnerTexts())
    .not.toContainEqual(expect.stringMatching(/walrus|Needs you|Taking notes|Stop dictation/));
  expect.soft(await window.locator('body').innerText()).not.toMatch(/walrus|Mika/);
  expect
    .soft([await control('fieldText'), await control('clipboardText'), await control('pill')].filter(ofHers))
    .toEqual([]);
  // Only what she typed waits for her return, with the recording that has yet to go up.
  expect.soft(filesWith(/walrus/, home).filter((name) => !KEPT_NOTES.includes(name))).toEqual([]);
  // The counterpart to the check above: her typed notes must still be there, so a sign-out that
  // wiped everything would fail.
  expect.soft(filesWith(/Notes on the walrus/, home)).toContain('meeting-notes.json');
  // What was heard, in the meeting or in the dictation, must not be readable in any file, the kept
  // ones included.
  expect.soft(filesWith(/Feed the walrus|Dictated to a walrus/, home)).toEqual([]);
});
