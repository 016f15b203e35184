import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { phoneOf } from '../phone.ts';

const button = (place: Locator | Page, name: string | RegExp) =>
  place.getByRole('button', { name, exact: true });

test('sessions are renamed, pinned, tagged, saved and deleted, and a failed one is tried again', async ({
  start,
  services,
  home,
}) => {
  const account = services.accountOf('user_mika');
  const stored = (title: string) => account.sessions.find((session) => session.title === title);
  const failed = stored('Panel at the harbour fair')?.state.audioProfiles ?? {};
  for (const profile of Object.values(failed)) Object.assign(profile, { failureReason: undefined });
  const summary = '## Overview\n[Speaker 2] wants **fewer** boats. @[session:a-1]';
  Object.assign(stored('Retrospective')?.state ?? {}, { sessionSummary: summary });

  const application = await start({ platform: 'darwin' });
  const { desktop } = application;
  const window = await signedInWindow(application);
  await button(window.getByRole('navigation'), 'Sessions').click();
  const list = window.getByRole('listbox', { name: 'Sessions' });
  const row = (title: string) => list.getByRole('option', { name: title });
  async function choose(...items: string[]) {
    for (const item of items) await window.getByRole('menu').getByText(item, { exact: true }).click();
  }

  await row('Retrospective').getByText('Overview Speaker 2 wants fewer boats.', { exact: true }).waitFor();

  await row('Stand-up').click({ button: 'right' });
  await choose('Rename…');
  await window.getByRole('dialog').getByRole('textbox').fill('Friday stand-up');
  await window.keyboard.press('Enter');
  await window.getByRole('region', { name: 'Friday stand-up' }).waitFor();
  await expect.poll(() => stored('Friday stand-up')).toBeDefined();

  await row('Design review').click({ modifiers: ['Meta'] });
  await window.getByText('2 sessions selected').waitFor();
  const bar = window.getByRole('toolbar', { name: 'Selection' });
  await button(bar, 'Pin').click();
  await button(bar, 'Unpin').waitFor();
  await button(bar, 'Tags').click();
  await choose('New Tag…');
  await window.getByRole('dialog').getByRole('textbox').fill('Autumn');
  await window.keyboard.press('Enter');
  await row('Friday stand-up').getByText('#Autumn').waitFor();

  await row('Design review').click({ button: 'right' });
  await choose('Export', '2 Transcripts…');
  const folder = join(home, 'saved');
  await desktop.getByLabel('Paths, one a line').fill(folder);
  await button(desktop.getByRole('dialog'), 'Download').click();
  await expect
    .poll(() => readdirSync(folder).sort())
    .toEqual(['Design review waiting list.txt', 'Friday stand-up.txt']);

  await button(bar, 'Delete').click();
  await button(window.getByRole('alertdialog', { name: 'Delete 2 sessions?' }), 'Delete 2').click();
  await row('Friday stand-up').waitFor({ state: 'detached' });
  await expect.poll(() => stored('Friday stand-up')).toBeUndefined();

  // The next press of the key is for the next session, and not for the first of the list.
  await row('Exercises from Dr. Weiss').click();
  await list.press('Delete');
  await button(window.getByRole('alertdialog'), 'Delete 1').click();
  await row('Exercises from Dr. Weiss').waitFor({ state: 'detached' });
  await expect.poll(() => row('Retrospective').getAttribute('aria-selected')).toBe('true');

  await list.press('End');
  await row('New recording').waitFor();
  await button(window, 'List options').click();
  await choose('Hide sessions with no speech');
  await row('New recording').waitFor({ state: 'detached' });

  await row('Panel at the harbour fair').click();
  const session = window.getByRole('region', { name: 'Panel at the harbour fair' });
  services.disturb('POST /sessions/transcription', { status: 400 });
  await button(session, 'Try again').click();
  await session.getByRole('alert').getByText('Couldn’t start the transcription.').waitFor();
  services.calm();
  await button(session, 'Try again').click();
  await session.getByText('Transcribing…').waitFor();
  await session.getByRole('heading', { name: 'What was said' }).waitFor();

  // On her phone, while it is open here.
  await phoneOf(services).deleteSessions([stored('Panel at the harbour fair')?.id ?? '']);
  await window.getByText('This is no longer in your Noriva.').waitFor();
  expect(await session.count()).toBe(0);
});
