/*
 * Checks how a command's name leads to a program that can be started, using real files in an empty
 * home. The search path is built first and the lookup then walks its folders. Windows is played by
 * passing its platform name and a faked registry answer, and the last test starts Node itself to
 * see how a run ends.
 */
import { existsSync } from 'node:fs';
import { expect, test } from 'vitest';
import { IS_POSIX } from '../../base/fixtures/posix.fixture.ts';
import { emptyHome } from '../state-folder/home.fixture.ts';
import { canRun, executablesOnPath } from './executables.ts';
import { runCommand } from './run-command.ts';
import { withUserPath } from './user-path.ts';

test.runIf(IS_POSIX)(
  'finds what the login shell’s profile adds, and hands the shell no command’s name',
  async () => {
    const { home, file, at } = emptyHome();
    // Started as shell -lic script, so $2 is the script that prints the path. Welcome ends without
    // a line break, which is why that script has to break the line before its marker.
    const SHELL = file(
      'shell',
      `#!/bin/sh\nprintf 'Welcome'\nPATH="${at('tools')}:$PATH"\neval "$2"\necho Bye`,
      0o755,
    );
    file('tools/quill', '', 0o755);
    file('tools/notes');
    const system = { platform: 'darwin', env: { SHELL, HOME: home, PATH: '/usr/bin:/bin' } } as const;
    const commands = ['quill', 'notes', `quill; touch ${at('ran')}`, `$(touch ${at('ran')})`];
    expect(await Promise.all(commands.map((command) => canRun(command, system)))).toEqual([
      true,
      false,
      false,
      false,
    ]);
    expect(existsSync(at('ran'))).toBe(false);
    expect((await withUserPath(system)).PATH).toMatch(`/usr/bin:/bin:${at('tools')}:${at('.local/bin')}:`);
  },
);

test('on Windows the registry’s paths are added under the environment’s own spelling', async () => {
  const env = { Path: 'C:\\Windows', HOME: 'C:\\mika', UserProfile: 'C:\\mika', APPDATA: 'C:\\Roaming' };
  const extended = await withUserPath({
    platform: 'win32',
    env,
    async run(_program, [, key]) {
      const value = key?.startsWith('HKCU')
        ? 'REG_EXPAND_SZ    %USERPROFILE%\\bin;%GONE%\\bin'
        : 'REG_SZ    C:\\Windows;';
      return { code: 0, stdout: `\r\n${key}\r\n    PATH    ${value}\r\n`, stderr: '' };
    },
  });
  // The machine's value repeats C:\Windows and ends in an empty entry, and both drop out.
  // %USERPROFILE% is found under UserProfile, while the unknown %GONE% stays as written.
  const Path = 'C:\\Windows;C:\\mika\\bin;%GONE%\\bin;C:\\mika\\.local\\bin;C:\\Roaming\\npm';
  expect(extended).toEqual({ ...env, Path });
});

test.each([
  ['"%dp0%\\lib\\Quill.exe" %*', true],
  ['"%~dp0\\lib\\Quill.exe" %*', true],
  ['"%dp0%\\node.exe" "%dp0%\\lib\\quill.js" %*', false],
  ['"%dp0%\\gone\\quill.exe"', false],
])('the shim %o starts a program of its own name: %o', async (shim, resolves) => {
  const { file, at } = emptyHome();
  file('npm/quill.cmd', shim);
  // With node.exe present, the third shim is turned down for the program's name and not for a
  // missing file.
  file('npm/node.exe');
  const program = file('npm/lib/Quill.exe');
  expect(await executablesOnPath('quill', `${at('npm')};;${at('npm')}`, 'win32')).toEqual(
    resolves ? [program] : [],
  );
});

// The second script ends because its stdin is closed. The third ignores SIGTERM, so it takes
// SIGKILL, which leaves no code.
test.each([
  ['process.exit(2)', undefined, 2],
  ['process.stdin.resume()', undefined, 0],
  ["process.on('SIGTERM', () => {}); setInterval(() => {}, 1000)", 200, undefined],
])('a run of %o ends', async (script, timeoutMs, code) => {
  expect((await runCommand(process.execPath, ['-e', script], { timeoutMs })).code).toBe(code);
});
