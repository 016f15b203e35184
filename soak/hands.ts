/** What a restless person does: presses whatever is there, types anything, and prefers what is new to them. */
import type { Page } from 'playwright-core';
import { APP_LANGUAGES } from '../catalogs/languages.ts';
import { createTranslator } from '../catalogs/translator.ts';
import { commandKey, type Day } from './day.ts';
import { MARK, unsentIn } from './own-writes.ts';

/**
 * These go in through `insertText`, which sends no key events, so the line break in the to-do
 * entry does not count as Enter.
 */
const WORDS = [
  'Say good morning',
  'Is there anything about the berths that needs me today?',
  '明日の予定',
  '/',
  '@',
  '- [ ] one\n- two',
  'https://noriva.example/a?b=c',
  '👩‍🚀',
  'a very long line '.repeat(40),
];

/**
 * Each entry is equally likely, so a repeated one comes up more often: Escape stands here three
 * times among 30, one press in ten.
 */
const KEYS = [
  ...['Escape', 'Escape', 'Escape', 'Enter', 'Enter', 'Tab', 'Shift+Tab', 'Space', 'Backspace', 'Delete'],
  ...['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'Home', 'End', 'PageDown', 'PageUp'],
  ...['Enter', 'a', 'f', 'k', 'n', 't', 'w', ',', '[', ']', '1', '2'].map((key) => `Command+${key}`),
];

/**
 * The first address that matches decides, so `/^/`, which matches everything, has to stay last.
 * Weights count per open page: with one window and the computer in sight, the window gets 12 of 15
 * moves.
 */
const PAGES: [address: RegExp, name: string, weight: number][] = [
  [/\/window\/index\.html/, 'window', 12],
  [/\/meeting-panel\//, 'meeting panel', 2],
  [/\/dictation-bar\//, 'dictation bar', 1],
  [/\/desktop(\?|$)/, 'computer', 3],
  [/^/, 'another page', 2],
];

/** What is in a menu is there only now, and leads further; a press on words does little, but people do it. */
const ROLE_WEIGHTS: Record<string, number> = {
  menuitem: 4,
  option: 3,
  textbox: 3,
  row: 0.5,
  p: 0.3,
  pre: 0.3,
};

/** These end the application, or give up what waits to be saved. */
const LEFT_ALONE = [
  'Shut down',
  ...APP_LANGUAGES.map(createTranslator).flatMap((t) => [
    t('tray.quit'),
    t('menu.quit', { app: '' }).trim(),
    t('menu.exit'),
    t('dialogs.stop-quit'),
    t('dialogs.discard'),
  ]),
];

/** The editing menu reaches whatever was written last, and that may be what the soak looks for later. */
const EDITING = APP_LANGUAGES.map(createTranslator).flatMap((t) => [
  t('menu.undo'),
  t('menu.redo'),
  t('menu.cut'),
  t('menu.paste'),
  t('menu.delete'),
]);

const SIGN_OUT = APP_LANGUAGES.map((language) => createTranslator(language)('account.sign-out'));

/** She has one account, and stays with it. */
const ANOTHER_ACCOUNT = /^Continue as (?!Mika)/;

/** Answers what was done, in words. */
type Move = (page: Page, day: Day) => Promise<string>;

/**
 * `press` has to stay first, because `moveHands` cuts the list down to its first entry for the
 * computer. The weights add up to 94, so about three moves in four are presses.
 */
const MOVES: [move: Move, weight: number][] = [
  [press, 70],
  [pressKey, 15],
  [turnWheel, 6],
  [drag, 2],
  [resize, 1],
];

/** How often each thing was pressed. */
const pressed = new Map<string, number>();

/**
 * Makes one move on one page and notes it once it is done, in the words that the move answers.
 * With no page in sight nothing happens and nothing is noted.
 */
export async function moveHands(day: Day): Promise<void> {
  const pages = (await pagesInSight(day)).map((page) => ({ page, ...aboutPage(page) }));
  const { page, name } = day.dice.pick(pages, ({ weight }) => weight) ?? {};
  // The computer's card is no window of the application: keys would only lead the browser away from it.
  const moves = name === 'computer' ? MOVES.slice(0, 1) : MOVES;
  const [move] = day.dice.pick(moves, ([, weight]) => weight) ?? [];
  if (page && move) day.faults.note(`${name}: ${await move(page, day)}`);
}

/** But for the window that she only looks at. */
async function pagesInSight({ application, onlooker }: Day): Promise<Page[]> {
  const windows = await application.control('windows');
  // Windows and pages have only their address in common here, so a page is passed over if a hidden
  // window has the same one.
  const hidden = windows.filter(({ visible }) => !visible).map(({ address }) => address);
  const pages = application.desktop.context().pages();
  return pages.filter(
    (page) => page !== onlooker && !page.url().startsWith('about:') && !hidden.includes(page.url()),
  );
}

function aboutPage(page: Page) {
  const [, name = '', weight = 0] = PAGES.find(([address]) => address.test(page.url())) ?? [];
  return { name, weight };
}

interface Thing {
  role: string;
  name: string;
  x: number;
  y: number;
}

async function press(page: Page, { dice }: Day): Promise<string> {
  const { name: place } = aboutPage(page);
  // Half of the time such a page is closed, so that pages opened by links do not pile up;
  // otherwise it is used like the rest.
  if (place === 'another page' && dice.chance(0.5)) {
    await page.close();
    return 'closed';
  }
  const thing = await pickThing(page, dice);
  if (!thing) return 'nothing to press';
  const { role, name, x, y } = thing;
  const button = dice.chance(0.05) ? 'right' : 'left';
  await page.mouse.click(x, y, { button, clickCount: dice.chance(0.03) ? 2 : 1 });
  // Only a field of the application is written into; on the computer a textbox just gets the
  // click. The words go to whatever that click has focused.
  if (role !== 'textbox' || place === 'computer') return `${button} on ${role} "${name}"`;
  const words = dice.pick(WORDS) ?? '';
  await page.keyboard.insertText(words);
  // Four times in ten the words stay behind unsent, so that later moves and endings meet
  // half-finished input.
  const isSent = dice.chance(0.6);
  if (isSent) await page.keyboard.press('Enter');
  return `wrote "${words.slice(0, 20)}" into "${name}"${isSent ? ', Enter' : ''}`;
}

async function pickThing(page: Page, dice: Day['dice']): Promise<Thing | undefined> {
  const things = (await page.evaluate(thingsInSight, MARK)).filter(
    ({ role, name }) =>
      !LEFT_ALONE.some((text) => name.includes(text)) &&
      !(role === 'menuitem' && EDITING.includes(name)) &&
      !ANOTHER_ACCOUNT.test(name),
  );
  // Digits are evened out, so that things which differ only by number share one count: "Say 12"
  // and "Say 345" are both "Say #".
  const key = ({ role, name }: Thing) => `${role} ${name.replace(/\d+/g, '#')}`;
  // Weight falls with each earlier pick. A menu item picked three times has 4 / (1 + 3) = 1, as
  // much as a button that is still new.
  const thing = dice.pick(
    things,
    (each) => (ROLE_WEIGHTS[each.role] ?? 1) / (1 + (pressed.get(key(each)) ?? 0)),
  );
  // What stands unsent goes with the account, and the soak looks for its own words later.
  if (thing && SIGN_OUT.includes(thing.name) && (await unsentIn(page)).includes(MARK)) return undefined;
  // Counted when picked, before anything is done with it, so wheel turns and drags make a thing
  // less new as well. A sign-out held back above is not counted.
  if (thing) pressed.set(key(thing), 1 + (pressed.get(key(thing)) ?? 0));
  return thing;
}

/** Runs in the page. What the soak itself has written is left as it is. */
function thingsInSight(mark: string): Thing[] {
  // Kept inside the function, as is all else it uses: `evaluate` sends only its source to the
  // page, where this module's constants do not exist. That is why the mark comes as an argument.
  const CAN_BE_PRESSED =
    'button, a[href], input, textarea, select, summary, p, pre, [role^=menuitem], [role=option], [role=tab], [role=row], [role=treeitem], [role=button], [role=switch], [role=textbox]';
  const within = (root: Document | ShadowRoot): HTMLElement[] => [...root.querySelectorAll<HTMLElement>('*')];
  const all = within(document);
  const inMenus = all.flatMap(({ shadowRoot }) => (shadowRoot ? within(shadowRoot) : []));
  return [...all, ...inMenus].flatMap((element) => {
    if (!element.matches(CAN_BE_PRESSED)) return [];
    const { left, top, width, height } = element.getBoundingClientRect();
    const [x, y] = [left + width / 2, top + height / 2];
    const root = element.getRootNode();
    // The root that holds the element is asked, because the document would answer with the shadow
    // host instead of what lies inside. A middle that is out of view gives null, and one that is
    // covered gives something else; both are dropped.
    const hit = width > 0 && (root instanceof ShadowRoot ? root : document).elementFromPoint(x, y);
    if (!hit || !element.contains(hit) || element.matches(':disabled, [aria-disabled=true]')) return [];
    // The mark is looked for in the whole row, dialog or form, so that a button beside the soak's
    // words, which might delete or send them, is left alone too.
    const around =
      element.closest('[role=row], [role=dialog], [role=alertdialog], li, article, form') ?? element;
    // What is typed into an input is not part of `textContent`, so it is added by hand.
    const value = element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
    if ((around.textContent + (value ? element.value : '')).includes(mark)) return [];
    const isField = element.matches(
      'textarea, [role=textbox], input:not([type=checkbox], [type=radio], [type=range])',
    );
    // Without a `role` attribute the tag's name serves, which is how `p` and `pre` find their
    // weights. `menuitemcheckbox` and `menuitemradio` become `menuitem`, so that its weight and
    // the check for editing commands hold for them.
    const role = isField ? 'textbox' : (element.role ?? element.localName).replace(/^menuitem.*/, 'menuitem');
    const name = (element.ariaLabel ?? element.textContent).trim().replace(/\s+/g, ' ').slice(0, 60);
    return [{ role, name, x, y }];
  });
}

async function pressKey(page: Page, day: Day): Promise<string> {
  const isInOwnWrite = await page.evaluate((mark) => {
    const { activeElement: field } = document;
    // The body is left out because its text is that of the whole page, and would contain the mark
    // wherever it stood. `value` serves for inputs, the text for editable elements.
    return Boolean(
      field && field !== document.body && (Reflect.get(field, 'value') ?? field.textContent).includes(mark),
    );
  }, MARK);
  // Any other key could change or send the soak's own words, so there only Escape is pressed.
  const key = isInOwnWrite ? 'Escape' : (day.dice.pick(KEYS) ?? '');
  // `Command+k` becomes `Meta+k` on a Mac and `Control+k` on Windows, while the note keeps the
  // common name.
  await page.keyboard.press(key.replace('Command', commandKey(day)));
  return key;
}

async function turnWheel(page: Page, { dice }: Day): Promise<string> {
  const { x, y } = (await pickThing(page, dice)) ?? { x: 100, y: 100 };
  // The wheel turns whatever lies under the mouse, so the mouse goes there first.
  await page.mouse.move(x, y);
  const distance = dice.between(-1500, 1500);
  await page.mouse.wheel(0, distance);
  return `wheel by ${distance}`;
}

async function drag(page: Page, { dice }: Day): Promise<string> {
  // Both ends are chosen before the button goes down, one after the other; they may be the same
  // thing.
  const [from, to] = [await pickThing(page, dice), await pickThing(page, dice)];
  if (!from || !to) return 'nothing to drag';
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  // Several steps give the page moves in between, as a real drag does, instead of one jump.
  await page.mouse.move(to.x, to.y, { steps: 5 });
  await page.mouse.up();
  return `dragged "${from.name}" onto "${to.name}"`;
}

async function resize(page: Page, { application, dice }: Day): Promise<string> {
  const size = { width: dice.between(820, 1600), height: dice.between(520, 1000) };
  // The page's address tells the application which window is meant.
  await application.control('resize', page.url(), size);
  return `${size.width} × ${size.height}`;
}
