import { symlinkSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { expect, test } from 'vitest';
import { emptyHome } from '../state-folder/home.fixture.ts';
import { agentPlaces, recentFolder, usualFolders } from './folder-offers.ts';

function withLogs() {
  const home = emptyHome();
  let logs = 0;
  return {
    ...home,
    places: agentPlaces(home.home, {}),
    /** Each is older than the one before it. */
    claudeWorkedIn(...folders: string[]) {
      for (const cwd of folders) {
        logs += 1;
        utimesSync(
          home.file(`.claude/projects/p${logs % 2}/${logs}.jsonl`, { cwd }),
          1000 - logs,
          1000 - logs,
        );
      }
    },
    codexWorkedIn: (day: string, cwd: string) =>
      home.file(
        `.codex/sessions/${day}/rollout-1.jsonl`,
        `no json\n7\n${JSON.stringify({ payload: { cwd } })}\n`,
      ),
  };
}

test('the recent folder is the newest that really is one of the user’s projects', async () => {
  const { home, places, folder, file, at, claudeWorkedIn, codexWorkedIn } = withLogs();
  symlinkSync(folder('.ssh'), at('innocent'), 'junction');
  const noProjects = [
    home,
    tmpdir(),
    `${folder('app')}/../..`,
    at('innocent'),
    folder('Library/Mail'),
    at('gone'),
  ];
  claudeWorkedIn(...noProjects, 'app', file('notes.txt'), at('app'), folder('older'));
  codexWorkedIn('2025/12/31', at('older'));
  codexWorkedIn('2026/01/02', folder('site'));
  const acpFolders = async () => [...noProjects, at('older')];

  expect(await recentFolder('claude', places)).toEqual({ path: at('app'), label: 'app' });
  expect((await recentFolder('codex', places))?.label).toBe('site');
  expect((await recentFolder('acp:quill', { ...places, acpFolders }))?.label).toBe('older');
  expect(await recentFolder('acp:quill', { ...places, acpFolders: () => Promise.reject() })).toBeUndefined();
});

test('the usual folders are the five most worked in, with worktrees counted for their repository', async () => {
  const { places, folder, file, at, claudeWorkedIn, codexWorkedIn } = withLogs();
  for (const tree of ['one', 'two'])
    file(`.trees/${tree}/.git`, `gitdir: ${folder('repo')}/.git/worktrees/${tree}\n`);
  file('sly/.git', `gitdir: ${folder('.ssh')}/.git/worktrees/sly\n`);
  claudeWorkedIn(
    at('sly'),
    at('gone'),
    at('gone'),
    ...['a', 'b', 'c', 'd', 'e'].map(folder),
    at('.trees/one'),
  );
  codexWorkedIn('2026/01/02', at('.trees/two'));
  expect((await usualFolders(places)).map(({ label }) => label)).toEqual(['repo', 'a', 'b', 'c', 'd']);
});
