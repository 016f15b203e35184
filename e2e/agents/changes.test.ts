import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { addAgentThread } from '../../standins/services/accounts/agent-threads.ts';
import { createDiary } from '../../standins/services/accounts/diary.ts';
import { createLibrary } from '../../standins/services/accounts/library.ts';
import { mikaHerself } from '../../standins/services/accounts/mika.ts';
import type { Services } from '../../standins/services/services.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { shareExampleProject } from './example-project.ts';
import { threadScreen } from './thread-screen.ts';

/** Its agent changed files by a command, and has no diff to show. */
function addThreadWithoutDiffs({ accountOf }: Services, title: string) {
  const library = {
    ...createLibrary(mikaHerself(), createDiary(Date.now())),
    records: accountOf('user_mika'),
  };
  const computer = library.records.computers[0] ?? expect.unreachable();
  Object.assign(computer, { undoAgents: ['acp:tidy'] });
  const did = [{ toolKind: 'execute' as const, title: 'Ran npm run format', folder: '' }];
  addAgentThread(library, {
    name: title,
    title,
    startedAt: library.diary.minutesAgo(1),
    agent: { provider: 'acp:tidy', deviceId: computer.deviceId },
    turns: [{ minutes: 1, you: 'Format it', did, reply: 'Done.', facts: { checkpointed: 2 } }],
  });
}

test('a turn’s changes are read, named in the next message, and undone', async ({ start, services }) => {
  addThreadWithoutDiffs(services, 'Tidy code');
  const application = await start();
  const window = await signedInWindow(application);
  const project = await shareExampleProject({ application, window, services });
  const { main, field, button, shows, open } = threadScreen(window);
  const files = () => [project.toDo(), readFileSync(join(project.path, 'src/tides.ts'), 'utf8')];
  const before = files();

  await project.openThread('Harbours', 'Refuse an unknown harbour, and report on it');
  await button('Allow once').click();
  await shows('I ticked it off');
  expect(files()).not.toEqual(before);

  await main.getByTitle('Show what changed').click();
  await shows(/^From your message at/);
  const rows = main.getByRole('listbox', { name: 'Changed files' });
  await rows.press('ArrowDown');
  const code = main.getByRole('region', { name: 'src/tides.ts' });
  // It is laid out once a frame has found it in sight, and has no text before.
  await expect.poll(() => code.getByRole('deletion').innerText()).toBe('  let high = harbour.high;');
  expect(await code.getByRole('insertion').count()).toBe(2);
  await rows.press('End');
  await main.getByRole('region', { name: 'reports/work.md' }).getByRole('listitem').waitFor();

  await rows.getByRole('option', { name: /^tides\.ts/ }).click({ button: 'right' });
  await window.getByRole('menuitem', { name: 'Use in Next Message' }).click();
  await shows('Added to your next message');
  await field.getByText('tides.ts').waitFor();

  await button('Undo this turn').click();
  const sheet = window.getByRole('alertdialog', { name: 'Undo this turn?' });
  await sheet.getByText('3 file changes to restore · 0 file changes to skip').waitFor();
  await sheet.getByRole('button', { name: 'Undo changes' }).click();
  await rows.waitFor({ state: 'detached' });
  await shows('Undone');
  expect(files()).toEqual(before);

  await open('Tidy code');
  await main.getByTitle('Show what changed').click();
  await window
    .getByRole('region', { name: 'Changes' })
    .getByRole('button', { name: 'Undo this turn' })
    .waitFor();
});
