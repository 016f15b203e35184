/**
 * Whether windows that have been open for a while show what a new one shows at the same place. One of them belongs to
 * the person; the other nobody touches, so that whatever changes there comes from elsewhere.
 */
import { setTimeout } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { Page } from 'playwright-core';
import { APP_LANGUAGES } from '../catalogs/languages.ts';
import { createTranslator, type TextKey } from '../catalogs/translator.ts';
import { MAIN_CHAT_ROUTE, type Route } from '../main/shell/windows/window-tabs.ts';
import type { AccountRecords } from '../standins/services/back-end/account-records.ts';
import type { Day } from './day.ts';
import type { Dice } from './dice.ts';
import { MARK } from './own-writes.ts';
import { mainWindow, openPlace, openWindow, routeOf, textsOf } from './way-in.ts';

/** What couldn't be read is read again after a minute at the latest. */
const SAME_WITHIN_MS = 75_000;
const LOOK_AGAIN_MS = 500;
const AT_REST_MS = 1_000;
const LINES_SHOWN = 12;

/** Where the second window waits. Of all places the main chat is the one that she writes in. */
const SIGHTS: ((account: AccountRecords, dice: Dice) => Route)[] = [
  () => MAIN_CHAT_ROUTE,
  () => MAIN_CHAT_ROUTE,
  ({ todos }, dice) => ({ section: 'todos', selectedId: dice.pick(todos)?.id }),
  ({ sessions }, dice) => ({
    section: 'sessions',
    selectedId: dice.pick(sessions.filter(({ sessionType }) => sessionType === 'recording'))?.id,
  }),
  ({ sessions }, dice) => ({
    section: 'noriva',
    conversationId: dice.pick(sessions.filter(({ state }) => state.agent))?.id,
  }),
  ({ files }, dice) => ({ section: 'files', selectedId: dice.pick(files)?.id }),
];

const inAnyLanguage = (text: TextKey) =>
  `(${APP_LANGUAGES.map((language) => createTranslator(language)(text)).join('|')})`;
const MAP = inAnyLanguage('noriva-ai.places.map-open');
const TO_LATEST = inAnyLanguage('chat.to-latest');
const TOOLS = inAnyLanguage('agent.tools.chip');

/** What rightly differs from window to window, and what goes on by itself. */
const OF_THE_MOMENT: [what: RegExp, drawn: string][] = [
  // What is typed, and what a window has answered to somebody, with all that is within.
  [/^( *)- (textbox|searchbox|alert|status|progressbar)\b.*(\n\1 .*)*/gm, '$1- $2'],
  // A tray that holds nothing else, as where a window came back to its main chat by itself.
  [/^( *)- region .*\n\1 {2}- status(?!\n\1 )\n?/gm, ''],
  // A map that couldn't be had leaves no gap, and comes with the next window.
  [new RegExp(`^( *)- button "${MAP}".*\\n(\\1 .*\\n)*`, 'gm'), ''],
  // A picture that couldn't be had has its type and size instead, and comes with the next window.
  [/^( *- button "[^"]+?) [A-Z]+ · [\d.]+ [KM]?B"/gm, '$1"'],
  // Who has pressed for earlier messages stands there.
  [new RegExp(`^ *- button "${TO_LATEST}"\\n?`, 'gm'), ''],
  // What another window has switched is counted after the next turn.
  [new RegExp(`(- button "${TOOLS}) \\d+`, 'g'), '$1'],
  [/ \[(active|cursor=pointer|expanded)\]/g, ''],
  [/\b\d+:\d\d(:\d\d)?\b/g, '0:00'],
  [/\b\d+ ?(s|m|h|min|sec|ms|秒|分|分鐘|時間|小時)(?!\w)/g, '0 s'],
];

const OWN_WORDS = new RegExp(`${MARK}-\\d+-`, 'g');

/** Room for whole lists, which draw only the rows in sight. */
const ALL_IN_SIGHT = { width: 1180, height: 10_000, deviceScaleFactor: 1, mobile: false };

/** In a quiet moment. Afterwards the second window waits somewhere else. */
export async function lookAnew(day: Day): Promise<void> {
  const window = await mainWindow(day);
  await openPlace(window, day, 'noriva');
  await compareWithNew(day, window, ownWordsIn);
  const { onlooker } = day;
  // It has become hers where she has closed all others.
  if (onlooker && onlooker !== window && !onlooker.isClosed()) {
    await compareWithNew(day, onlooker, comparedText);
    await onlooker.close();
  }
  const sight = day.dice.pick(SIGHTS)?.(day.services.accountOf('user_mika'), day.dice);
  day.onlooker = await openWindow(window, sight ?? MAIN_CHAT_ROUTE);
  // Else the computer's menus would act on the onlooker.
  await window.mouse.click(2, 2);
}

async function compareWithNew({ faults }: Day, page: Page, read: typeof textIn): Promise<void> {
  const route = await routeAtRest(page);
  // Nothing was said yet in the thread that it shows, and such a one is kept nowhere.
  if (route.section === 'noriva' && !route.topic && !route.conversationId) return;
  const fresh = await openWindow(page, route);
  const narrow = await Promise.all([page, fresh].map(widen));
  let shown = '';
  let wanted = '';
  for (const begun = Date.now(); Date.now() - begun < SAME_WITHIN_MS; await setTimeout(LOOK_AGAIN_MS)) {
    [shown, wanted] = await Promise.all([read(page), read(fresh)]);
    if (shown === wanted) break;
  }
  faults.note(`looked anew at ${JSON.stringify(route)}`);
  const isThere = isDeepStrictEqual(await routeOf(page), route);
  if (shown !== wanted && isThere) {
    const difference = [...onlyIn(shown, wanted, '-'), ...onlyIn(wanted, shown, '+')];
    const lines = difference.join('\n  ');
    await faults.add(`A window differs from a new one at ${JSON.stringify(route)}:\n  ${lines}`, page);
  }
  for (const back of narrow) await back();
  await fresh.close();
}

/** A page tells of its place only after it has gone there, and on a busy machine that takes a while. */
async function routeAtRest(page: Page): Promise<Route> {
  const route = await routeOf(page);
  await setTimeout(AT_REST_MS);
  const next = await routeOf(page);
  return isDeepStrictEqual(next, route) ? route : routeAtRest(page);
}

/** Answers how to go back. */
async function widen(page: Page): Promise<() => Promise<void>> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setDeviceMetricsOverride', ALL_IN_SIGHT);
  // Whoever turns to a window sees the time of day in it set right.
  await page.evaluate(() => globalThis.dispatchEvent(new Event('focus')));
  const t = await textsOf(page);
  const earlier = page.getByRole('button', { name: t('ui.show-earlier'), exact: true });
  if (await earlier.isVisible()) await earlier.click();
  // A download that broke off waits for somebody who wants the file.
  const again = page
    .locator('[data-viewer]')
    .getByRole('button', { name: t('common.try-again'), exact: true });
  if (await again.isVisible()) await again.click();
  return () => devtools.detach();
}

/** Of her own window, where she has unfolded, quoted and begun much, only what she has said counts. */
async function ownWordsIn(page: Page): Promise<string> {
  // Whom she could write to is offered over the field, and a thread may be named after a word of hers.
  const said = (await textIn(page)).replace(/^ *- option .*/gm, '');
  return [...new Set(said.match(OWN_WORDS))].join('\n');
}

/** What a new window rightly shows otherwise, beside what `OF_THE_MOMENT` lists. */
const NOT_COMPARED = [
  // It may take over what was begun in one that is closed by now: a message, or a mail that waits for its OK.
  '[data-composer]',
  '[role="group"]:has(button[aria-pressed])',
  // The name of an item is read when the reply that mentions it is drawn.
  '[data-reference]',
];

async function comparedText(page: Page): Promise<string> {
  await page.evaluate((left) => {
    for (const each of document.querySelectorAll<HTMLElement>(left)) each.style.visibility = 'hidden';
  }, NOT_COMPARED.join());
  return textIn(page);
}

async function textIn(page: Page): Promise<string> {
  const text = await page.getByRole('main').first().ariaSnapshot({ timeout: 5_000 }).catch(String);
  return OF_THE_MOMENT.reduce((drawn, [what, instead]) => drawn.replace(what, instead), text).trimEnd();
}

function onlyIn(text: string, other: string, sign: string): string[] {
  const lines = other.split('\n');
  const own = text.split('\n').filter((line) => !lines.includes(line));
  return own.slice(0, LINES_SHOWN).map((line) => `${sign} ${line.trim()}`);
}
