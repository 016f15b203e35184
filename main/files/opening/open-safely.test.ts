import { chmodSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { IS_POSIX } from '../../base/fixtures/posix.fixture.ts';
import { folderWith } from '../folder.fixture.ts';
import { browseSafely, openSafely } from './open-safely.ts';

test.runIf(IS_POSIX).each([
  ['win32', 'report.pdf', 'opened'],
  ['win32', 'build.JS', 'shown'],
  ['win32', 'report.pdf.bat. ', 'shown'],
  ['win32', 'go.lnk', 'shown'],
  ['win32', 'go.bat::$DATA. ', 'shown'],
  ['win32', 'README', 'opened'],
  ['win32', 'LICENSE', 'shown'],
  ['win32', 'plan.pdf ', 'shown'],
  ['darwin', 'build.js', 'opened'],
  ['darwin', 'README', 'opened'],
  ['darwin', 'executable.pdf', 'opened'],
  ['darwin', 'executable', 'shown'],
  ['darwin', 'executable.vue', 'shown'],
  ['darwin', 'go.command', 'shown'],
  ['darwin', 'Tool.app', 'shown'],
  ['darwin', 'link.txt', 'shown'],
] as const)('on %s, %j is %s', async (platform, name, outcome) => {
  const folder = folderWith({
    README: '',
    executable: '',
    'executable.pdf': '',
    'executable.vue': '',
    'LICENSE.bat': '',
    'plan.pdf .cmd': '',
    'go.command': '',
    'Tool.app/x': '',
  });
  for (const each of ['executable', 'executable.pdf', 'executable.vue']) chmodSync(join(folder, each), 0o755);
  symlinkSync('go.command', join(folder, 'link.txt'));
  const done: string[] = [];
  const shell = {
    async openPath() {
      done.push('opened');
      return '';
    },
    openExternal: async () => void done.push('opened'),
    showItemInFolder: () => done.push('shown'),
  };
  expect(await openSafely(shell, platform)(join(folder, name))).toBe('');
  await browseSafely(shell, platform)(join(folder, name));
  expect(done).toEqual([outcome, outcome]);
});
