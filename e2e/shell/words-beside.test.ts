import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { createDiary } from '../../standins/services/accounts/diary.ts';
import { addFile, addSession } from '../../standins/services/accounts/library.ts';
import { mikaHerself } from '../../standins/services/accounts/mika.ts';
import type { Services } from '../../standins/services/services.ts';
import { test } from '../application.ts';
import { drawnIn } from '../composer/writing.ts';
import { signedInWindow } from '../person.ts';
import { computerReady } from '../work/planning.ts';

const fieldOf = (window: Page) => window.getByRole('textbox', { name: 'Message Noriva' });
const section = (window: Page, name: string) =>
  window.getByRole('navigation').getByRole('button', { name, exact: true }).first().click();
const sessionIn = (window: Page, title: string) =>
  window.getByRole('listbox', { name: 'Sessions' }).getByRole('option', { name: title }).first();

/** Picks two sessions, and begins a message about both. */
async function askAboutBoth(window: Page, first: string, second: string) {
  await sessionIn(window, first).click();
  await sessionIn(window, second).click({ modifiers: ['Meta'] });
  await window.getByText('2 sessions selected').waitFor();
  await window.getByRole('button', { name: 'Send to', exact: true }).click();
  await window
    .getByRole('menuitem', { name: /^Noriva/ })
    .first()
    .click();
  await fieldOf(window).waitFor();
}

async function newThread(window: Page) {
  await window.getByRole('navigation').getByRole('button', { name: 'New thread' }).first().click();
  await window.getByRole('menuitem', { name: /^New Noriva thread/ }).click();
}

test('words about several things are found again, and go on in the middle and behind the settings', async ({
  start,
}) => {
  const window = await signedInWindow(await start({ platform: 'darwin' }));
  const field = fieldOf(window);
  const stands = (words: string) => expect.poll(() => drawnIn(field)).toContain(words);
  await section(window, 'Sessions');

  await askAboutBoth(window, 'Design review', 'Stand-up');
  await window.keyboard.type('What did we promise?');
  await window.getByRole('button', { name: 'New thread about this' }).click();
  await stands('What did we promise?');
  await window.keyboard.press('Meta+,');
  await expect.poll(() => window.title()).toBe('Settings');
  await window.keyboard.press('Escape');
  await stands('What did we promise?');
  await window.getByRole('button', { name: 'Close', exact: true }).last().click();
  await field.waitFor({ state: 'detached' });
  // In another order they are the same.
  await askAboutBoth(window, 'Stand-up', 'Design review');
  await stands('What did we promise?');

  await window.getByRole('button', { name: 'Open in the middle' }).click();
  await window.keyboard.type(' By when?');
  await stands('What did we promise? By when?');
  expect(await drawnIn(field)).toMatch(/\[Design review.*\[Stand-up|\[Stand-up.*\[Design review/s);

  // A new thread about nothing has its own words, and neither takes the other's.
  await newThread(window);
  await expect.poll(() => drawnIn(field)).not.toContain('promise');
  await window.keyboard.type('Half a thought');
  await window.getByRole('button', { name: 'Back', exact: true }).click();
  await stands('What did we promise? By when?');
  await window.keyboard.press('Enter');
  await window.getByRole('main').getByText('What did we promise? By when?').first().waitFor();
  await newThread(window);
  await stands('Half a thought');
});

/** Before Mika signs in. */
function addMany(services: Services) {
  const records = services.accountOf('user_mika');
  const now = Math.max(Date.now(), Date.parse(records.changedAt) + 1);
  records.changedAt = new Date(now).toISOString();
  const library = { owner: mikaHerself(), diary: createDiary(now), records, contents: new Map() };
  for (let place = 0; place < 21; place++) {
    const name = `Berth ${place}`;
    addSession(library, { name, title: name, startedAt: now - 60_000 }, now, { sessionType: 'recording' });
    if (place < 11) addFile(library, { name, mimeType: 'text/plain', content: name, addedAt: now });
  }
}

test('a message begun with more than it takes says so, and can be sent', async ({ start, services }) => {
  addMany(services);
  const window = await signedInWindow(await start({ platform: 'darwin' }));
  await computerReady(window);
  const ask = async (list: string) => {
    await section(window, list);
    const rows = window.getByRole('listbox', { name: list }).getByRole('option');
    await rows.filter({ hasText: 'Berth' }).first().click();
    await window.keyboard.press('Meta+a');
    await window.getByRole('button', { name: 'Send to', exact: true }).click();
    await window
      .getByRole('menuitem', { name: /^Claude/ })
      .first()
      .click();
  };
  await ask('Files');
  await window.getByText('You can attach up to 10 files per message.').waitFor();
  await ask('Sessions');
  await window.getByText('A message takes up to 20 sessions.').waitFor();
  await window.keyboard.type('What did we promise?');
  await window.keyboard.press('Enter');
  await window.getByRole('heading', { name: 'What did we promise?' }).waitFor();
});
