import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { explainOpenFailure, type OpenChangeDeps, openChange } from './open-change.ts';

const root = realpathSync(mkdtempSync(join(tmpdir(), 'noriva-change-')));
const folder = join(root, 'shared');
afterAll(() => rmSync(root, { recursive: true }));
mkdirSync(folder);
for (const name of ['a.md', '..notes.md', 'odd.md', 'run.bat', 'run.command', '../secret.md']) {
  writeFileSync(join(folder, name), 'x');
}
symlinkSync(root, join(folder, 'out'), 'junction');

const OUTSIDE = "That file isn't in the shared folder.";

async function outcomeOf(
  given: Partial<OpenChangeDeps>,
  ...[path, ...how]: [string, ('fail' | 'folder')?, ('reveal' | 'copy-path')?]
) {
  const done: string[] = [];
  const note = (what: string, target: string) =>
    done.push(`${what} ${relative(folder, target) || 'the folder'}`);
  const deps: OpenChangeDeps = {
    workspaceId: async () => 'w',
    folders: async () => [{ path: root }, { path: folder }],
    idOf: (shared) => (shared === folder ? 'w' : undefined),
    shell: {
      async openPath(file) {
        if (file.endsWith('odd.md')) return 'No application';
        note('opened', file);
        return '';
      },
      showItemInFolder: (file) => note('shown', file),
    },
    copy: (text) => note('copied', text),
    platform: 'darwin',
    wording: { onThis: (text) => text },
    ...given,
  };
  await openChange(deps, path, ...how)
    .catch(explainOpenFailure)
    .catch(({ message }) => done.push(message));
  return done.join(', ');
}

test.for<[Parameters<typeof outcomeOf>, string]>([
  [[{}, 'a.md'], 'opened a.md'],
  [[{}, '..notes.md'], 'opened ..notes.md'],
  [[{}, 'a.md', 'folder', 'reveal'], 'shown a.md'],
  [[{}, 'odd.md'], 'shown odd.md'],
  [[{}, 'run.command'], 'shown run.command'],
  [[{ platform: 'win32' }, 'run.bat'], 'shown run.bat'],
  [[{}, 'gone.md'], 'shown the folder'],
  [[{}, 'gone.md', 'fail'], "Couldn't open that file."],
  [[{}, 'gone.md', 'fail', 'copy-path'], 'copied gone.md'],
  [[{}, '../secret.md'], OUTSIDE],
  [[{}, '../secret.md', 'folder', 'copy-path'], OUTSIDE],
  [[{}, join(folder, 'a.md')], OUTSIDE],
  [[{}, '.'], OUTSIDE],
  [[{}, 'out/secret.md'], OUTSIDE],
  [[{}, 'out/shared'], OUTSIDE],
  [
    [{ folders: async () => [{ path: join(root, 'away') }], idOf: () => 'w' }, 'a.md'],
    "Couldn't open that file.",
  ],
  [[{ workspaceId: async () => undefined }, 'secret.md'], "This thread isn't on this computer."],
  [[{ folders: () => Promise.reject(new Error('EIO')) }, 'a.md'], "Couldn't open that file."],
])('a changed file (%#): $1', async ([asked, outcome]) => {
  expect(await outcomeOf(...asked)).toBe(outcome);
});
