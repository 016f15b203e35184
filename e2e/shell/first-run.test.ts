import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { EMAILED_CODE } from '../../standins/services/sign-in/emailed-code.ts';
import { test } from '../application.ts';
import { accountOf, mainWindow, typeCode } from '../person.ts';

test('a new address makes an account, is led in once, and gets its first answer', async ({ start, home }) => {
  workWithClaude(home, 'harbour-map');
  const application = await start({ platform: 'darwin', system: { microphone: 'not-determined' } });
  const window = await mainWindow(application);
  const press = (name: string) => window.getByRole('button', { name, exact: true }).click();
  await makeAccount(window);

  await window.getByText('1 of 3').waitFor();
  await press('Continue');
  await press('Back');
  // The button has gone with its step: who listens goes on at the title of the next.
  await window.locator('h1:focus', { hasText: 'Noriva on your computer' }).waitFor();
  await press('Continue');
  await window.getByRole('radio', { name: /^After the meeting/ }).check();
  // The question that this step answers isn't asked again by its sheet, not for a moment.
  const sheets = await window.evaluateHandle(() => {
    const seen = { any: false };
    new MutationObserver(() => {
      seen.any ||= document.querySelector('[role="alertdialog"]') !== null;
    }).observe(document.body, { childList: true });
    return seen;
  });
  await press('Turn on and allow the microphone');
  await application.desktop.getByRole('button', { name: 'Allow', exact: true }).click();
  expect(await sheets.jsonValue()).toEqual({ any: false });

  const project = window.getByRole('checkbox', { name: /^harbour-map/ });
  await project.uncheck();
  await window.getByRole('button', { name: 'Done' }).waitFor();
  await project.check();
  // Sharing takes a moment, in which the window hears which chat is the main one.
  const inUse = join(home, '.noriva-desktop', 'workspaces.json.lock');
  mkdirSync(inUse);
  await press('Share and continue');
  await window.evaluate(() => globalThis.window.noriva.library.setMainChat('new'));
  rmSync(inUse, { recursive: true });
  await accountOf(window, 'Noor Haddad').waitFor();

  const chosen = () =>
    window.evaluate(async () => {
      const { agents, experiments, learn } = globalThis.window.noriva;
      const folders = (await agents.listFolders()).map(({ label }) => label);
      const { meetingNotes } = await experiments.get();
      return [folders.includes('harbour-map'), meetingNotes?.transcribe, (await learn.get())?.introDone];
    });
  await expect.poll(chosen).toEqual([true, 'after', true]);
  // Whoever types at once writes to Noriva.
  await window.locator('[role="textbox"]:focus').waitFor();

  await window.reload();
  await window.getByRole('textbox', { name: 'Message Noriva' }).fill('Hello');
  await window.keyboard.press('Enter');
  await window.getByRole('main').getByText('Refuse this').waitFor();
});

test('each first step that is asked for is shown, with agents that are missing and an empty list', async ({
  start,
  home,
}) => {
  const daemon = join(home, '.noriva-desktop');
  mkdirSync(daemon, { recursive: true });
  writeFileSync(join(daemon, 'missing.json'), '["claude", "codex", "acp:antigravity"]');
  const system = { microphone: 'not-determined' } as const;
  const window = await mainWindow(await start({ platform: 'darwin', system }));
  await makeAccount(window);
  for (const name of ['Continue', 'Not now']) await window.getByRole('button', { name, exact: true }).click();
  // Nobody calls them missing while their computer is only just being connected.
  const goOn = window.getByRole('button', { name: 'Continue without them' });
  await goOn.waitFor();
  expect(await window.evaluate(() => globalThis.window.noriva.agents.getStatus())).toMatchObject({
    state: 'ready',
  });
  await goOn.click();
  const note = window.locator('body > [role="status"][data-placed]');
  async function showMe(step: string) {
    await window.getByRole('button', { name: /^Get started/ }).click();
    await window.getByRole('button', { name: `Show me: ${step}` }).click();
  }

  await showMe('Hand a to-do to Noriva or an agent');
  await note.waitFor();
  expect((await note.boundingBox())?.y).toBeGreaterThanOrEqual(12);
  await window.getByText('Your agents need setting up').waitFor();
  await showMe('Connect Claude or Codex');
  await window.getByRole('button', { name: 'Install Claude' }).waitFor();
  await window.keyboard.press('Escape');
  await showMe('Share a project folder');
  await note.waitFor();
  await window.locator('[data-pointed-at]').getByText('Add folder…').waitFor();
});

async function makeAccount(window: Page) {
  const press = (name: string) => window.getByRole('button', { name, exact: true }).click();
  await window.getByLabel('Email').fill('noor@haddad.example');
  await press('Continue');
  await window.getByLabel('First name').fill('Noor');
  await window.getByLabel('Last name').fill('Haddad');
  await window.getByRole('checkbox').check();
  await press('Continue');
  await typeCode(window, EMAILED_CODE);
}

function workWithClaude(home: string, project: string): void {
  const [cwd, logs] = [join(home, project), join(home, '.claude', 'projects', project)];
  for (const folder of [cwd, logs]) mkdirSync(folder, { recursive: true });
  writeFileSync(join(logs, 'session.jsonl'), `${JSON.stringify({ cwd })}\n`);
}
