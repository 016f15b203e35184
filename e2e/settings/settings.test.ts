/** The settings as a person goes through them: each change takes effect at once, and still holds after a restart. */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';
import { mainWindows, test } from '../application.ts';
import { addChatOf } from '../chat/card-stories.ts';
import { feedOf, openChat } from '../chat/long-chat.ts';
import { dictationBar } from '../dictation/dictation-bar.ts';
import { beginAskedCall } from '../meetings/floating-panel.ts';
import { accountOf, mainWindow, quit, signedInWindow } from '../person.ts';

const isDark = (page: Page) => page.evaluate(() => matchMedia('(prefers-color-scheme: dark)').matches);
const languageOf = (page: Page) => page.evaluate(() => document.documentElement.lang);

async function openSettings(window: Page, account = 'Account') {
  await accountOf(window).click();
  await window
    .getByRole('menuitem')
    .filter({ hasText: /^(Settings|設定)/ })
    .click();
  await window.getByRole('heading', { name: account }).waitFor();
}

async function isShown({ control }: RunningApplication, window: Page) {
  return (await control('windows')).find(({ address }) => address === window.url())?.visible;
}

const choosePage = (window: Page, name: string) =>
  window.getByRole('navigation').getByRole('button', { name, exact: true }).click();

test('what is chosen takes effect everywhere, is refused with its reason, and holds after a restart', async ({
  start,
  services,
}) => {
  const first = await start({ platform: 'win32' });
  const { control } = first;
  const window = await signedInWindow(first);
  const bar = await dictationBar(first);
  const panel = await beginAskedCall(first, window);
  const page = window.getByRole('main');
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  await openSettings(window);

  // A key of another shortcut, and then one that is free.
  await choosePage(window, 'General');
  await button(/^Open Noriva shortcut/).click();
  await window.keyboard.press('Control+Alt+M');
  await page.getByRole('alert').getByText('Already used for Start meeting notes.').waitFor();
  await window.keyboard.press('Control+Alt+P');
  await button('Clear Open Noriva shortcut').press('Enter');
  await button('Open Noriva shortcut. Set a new one').waitFor();
  await window.keyboard.press('Enter');
  await window.keyboard.press('Control+Alt+O');
  await button('Open Noriva shortcut: Ctrl+Alt+O. Set a new one').waitFor();
  await control('pressKeys', 'Control+Alt+O');
  await expect.poll(() => isShown(first, window)).toBe(false);
  await control('pressKeys', 'Control+Alt+O');
  await openSettings(window);

  await choosePage(window, 'General');
  await page.getByRole('radio', { name: 'Dark' }).click();
  for (const each of [window, bar, panel]) await expect.poll(() => isDark(each)).toBe(true);

  // A key for dictating that is taken, and one that dictates at once. Another window has shown the former key.
  await first.desktop.getByRole('menuitem', { name: 'New Window' }).click();
  const [other] = (await mainWindows(first, 2)).filter((each) => each !== window);
  if (!other) throw new Error('The second window is missing.');
  await openSettings(other);
  await choosePage(other, 'Dictation');
  const handsFree = (key: string) =>
    other.getByRole('button', { name: `Hands-free shortcut: ${key}. Set a new one` });
  await handsFree('right Alt').waitFor();
  await choosePage(window, 'Dictation');
  await button(/^Hands-free shortcut/).click();
  await window.keyboard.press('ControlRight');
  await page.getByRole('alert').getByText('Hold to dictate already uses this key. Choose another.').waitFor();
  await window.keyboard.press('F8');
  await button('Hands-free shortcut: F8. Set a new one').waitFor();
  await Promise.all([control('say', 'With the new key.'), control('pressF8')]);
  await control('pressF8');
  await expect.poll(() => control('fieldText')).toBe('With the new key.');
  await other.getByRole('heading', { name: 'Dictation' }).first().click();
  await handsFree('F8').waitFor();
  await other.close();

  // What the back end refuses is taken back, and says why; what it takes is there for all devices.
  const { vocabulary, settings } = services.accountOf('user_mika');
  const words = async (word: string) => {
    await button('Add a word').click();
    await window.keyboard.insertText(word);
    await window.keyboard.press('Enter');
  };
  await button(/^Custom vocabulary/).click();
  services.disturb('POST /users/transcription-vocabulary', {
    status: 409,
    detail: { code: 'VOCABULARY_TERM_EXISTS' },
  });
  await words('Kastellet');
  await page.getByRole('alert').getByText('That word is already in your list.').waitFor();
  expect(await page.getByText('Kastellet').count()).toBe(0);
  // It needn't be typed again, and another can be typed in its place.
  await button('Add a word').click();
  expect(await page.getByRole('textbox').inputValue()).toBe('Kastellet');
  await window.keyboard.insertText('Nyhavn');
  await window.keyboard.press('Enter');
  // The next one without the mouse.
  await window.keyboard.press('Enter');
  await window.keyboard.insertText('Amager');
  await window.keyboard.press('Enter');
  await expect
    .poll(() => vocabulary.map(({ term }) => term))
    .toEqual(expect.arrayContaining(['Nyhavn', 'Amager']));

  // One of two that are stored together, while the connection is cut for the other.
  await choosePage(window, 'To Do');
  const others = page.getByRole('switch', { name: 'Other people’s follow-ups' });
  const own = page.getByRole('switch', { name: 'My follow-ups' });
  const before = { ...settings.extras };
  services.disturb('PUT /users/settings/inbox-collection', { status: 400 });
  await others.click();
  await page.getByRole('alert').getByText('Couldn’t update the setting').waitFor();
  await own.click();
  await expect
    .poll(() => services.accountOf('user_mika').settings.extras)
    .toMatchObject({ ...before, inboxAutoCollectEnabled: false, inboxCollectionHistory: expect.anything() });
  expect(await others.getAttribute('aria-checked')).toBe('true');

  // What deletes something is asked about first, and the privacy mode gives back what it found.
  const extras = () => services.accountOf('user_mika').settings.extras;
  const confirm = (name: string) => window.getByRole('alertdialog').getByRole('button', { name }).click();
  await choosePage(window, 'Files');
  await button(/^Delete audio older than/).click();
  await page.getByRole('menuitemradio', { name: '30 days' }).click();
  await confirm('Delete');
  await expect.poll(extras).toMatchObject({ audioRetention: '30d' });
  await choosePage(window, 'Privacy');
  const privacy = page.getByRole('switch', { name: 'Privacy mode' });
  await privacy.click();
  await confirm('Don’t keep audio');
  await expect.poll(extras).toMatchObject({ audioKeepOn: 'none' });
  await expect.poll(() => privacy.getAttribute('aria-checked')).toBe('true');
  await privacy.click();
  await expect.poll(extras).toMatchObject({ audioKeepOn: 'both', audioRetention: '30d' });

  await choosePage(window, 'General');
  await button(/^Language/).click();
  await window.getByRole('menuitemcheckbox', { name: '日本語' }).click();
  for (const each of [window, bar, panel]) await expect.poll(() => languageOf(each)).toBe('ja-JP');

  await quit(first);
  const again = await start({ platform: 'win32' });
  const reopened = await mainWindow(again);
  await accountOf(reopened).waitFor();
  await openSettings(reopened, 'アカウント');
  const shown = (text: string | RegExp) => reopened.getByRole('main').getByRole('button', { name: text });
  await choosePage(reopened, '音声入力');
  await shown(/F8/).waitFor();
  await choosePage(reopened, '一般');
  await shown(/Ctrl\+Alt\+O/).waitFor();
  expect(await isDark(reopened)).toBe(true);
});

test('every way into the settings leads to its page, and each step back out of one thing', async ({
  start,
  services,
}) => {
  const reply = 'See [what I remember](https://docs.noriva.example/app/memory).';
  addChatOf(services, 'Where is it?', [{ you: 'Where do I change that?', reply }]);
  const application = await start({ platform: 'darwin' });
  const window = await signedInWindow(application);
  const page = window.getByRole('main');
  const shows = (name: string) => page.getByRole('heading', { name, exact: true, level: 2 }).waitFor();
  const press = (key: string) => window.keyboard.press(key);
  const trayItem = (name: string) =>
    application.desktop
      .getByRole('region', { name: 'Tray' })
      .getByRole('menuitem', { name, exact: true })
      .click();

  await openChat(window, 'Where is it?');
  await feedOf(window)
    .getByRole('link', { name: /What Noriva remembers/ })
    .click();
  await shows('What Noriva remembers');
  await press('Escape');
  await shows('Noriva AI');
  await press('Escape');
  await feedOf(window).getByText('Where do I change that?').waitFor();

  await trayItem('Settings…');
  await shows('Account');
  // From one page of the settings to another, as after a check for updates: its result is in sight.
  await trayItem('Turn off…');
  await shows('Meeting notes');
  await application.control('resize', window.url(), { width: 820, height: 520 });
  await window.waitForFunction(() => innerHeight <= 520);
  await application.control('tellPage', window.url(), 'navigate', 'settings-general');
  await shows('General');
  await expect
    .poll(() => page.getByRole('button', { name: 'Check for Updates' }).evaluate(isInWindow))
    .toBe(true);

  // The page goes while a key is being refused: nobody is left to let the shortcuts work again.
  await page.getByRole('button', { name: /^Open Noriva shortcut/ }).click();
  await page.getByRole('button', { name: /^Open Noriva: Type shortcut/ }).waitFor();
  await window.evaluate(refuseKeyAndStepBack);
  await feedOf(window).getByText('Where do I change that?').waitFor();
  await application.control('pressKeys', 'Control+Alt+V');
  await expect.poll(() => isShown(application, window)).toBe(false);
  await trayItem('Settings…');
  await shows('Account');

  // What is typed and what is open comes before the page, except for the keys that always go back.
  await choosePage(window, 'Meeting notes');
  await page.getByRole('button', { name: /^Transcription language/ }).click();
  await window.keyboard.insertText('albanian');
  await press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await shows('Meeting notes');
  await page.getByRole('button', { name: /^Transcription language/ }).click();
  // Without a word to search for, it chooses nothing.
  await press('Enter');
  await window.keyboard.insertText('albanian');
  await press('Enter');
  await page.getByText('Live text doesn’t cover Albanian yet').waitFor();
  await choosePage(window, 'People');
  // Whoever is connected moves up once that is known.
  await page.getByRole('region', { name: 'On Noriva' }).waitFor();
  await page.getByRole('button', { name: /^Sato Ken/ }).click();
  await shows('Sato Ken');
  await press('Meta+[');
  await shows('People');
  await page.getByRole('searchbox').fill('Sato');
  await press('Escape');
  await press('Meta+[');
  await feedOf(window).getByText('Where do I change that?').waitFor();
});

/** In one breath, so that the refusal comes late. */
function refuseKeyAndStepBack() {
  const key = { code: 'KeyA', key: 'a', altKey: true, bubbles: true, cancelable: true };
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', key));
  document.body.dispatchEvent(new MouseEvent('mouseup', { button: 3, bubbles: true }));
}

function isInWindow(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return top >= 0 && bottom <= innerHeight;
}
