/*
 * Checks what keeps an installed copy from updating itself, and how the folder noted by the
 * Windows installer is found. The first tests give installBlocker an invented installation and
 * compare the reason it returns, where undefined means that nothing stands in the way. The others
 * put a small script in the place of the registry tool, or hand exported text straight to the
 * parser. Every test has a temporary folder of its own.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { IS_POSIX } from '../../base/fixtures/posix.fixture.ts';
import { type Installation, installBlocker } from './install-blocker.ts';
import { nsisGuid, parseInstallLocation, registeredInstallFolder } from './registered-install-folder.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'noriva-installed-'));
});
afterEach(() => {
  // SystemRoot must be given back, or later tests would look for the registry tool in a deleted
  // folder.
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

/**
 * Starts from a packaged Mac copy with no registered folder; a test names only what differs.
 */
function blockerOf(installation: Partial<Installation>) {
  return installBlocker({
    platform: 'darwin',
    isPackaged: true,
    appName: 'Noriva',
    executable: '',
    installedFolder: () => undefined,
    ...installation,
  });
}

test('a Mac’s copy can only replace itself where it was moved to', () => {
  const program = 'Noriva.app/Contents/MacOS/Noriva';
  const blockers = [
    `/Volumes/Noriva/${program}`,
    `/private/var/AppTranslocation/D1/d/${program}`,
    `/nowhere/${program}`,
  ];
  expect(blockers.map((executable) => blockerOf({ executable }))).toEqual(['move', 'move', 'folder']);
  // Only the folder around the application exists, not the program in it, and that is enough here.
  expect(blockerOf({ executable: join(folder, program) })).toBeUndefined();
  expect(blockerOf({ executable: join(folder, program), isPackaged: false })).toBe('dev');
});

// The executable stays the same throughout. The third case differs from its folder in case and by
// a trailing backslash, and still gets past the check for another folder; the fourth matches too,
// but has another application name.
test.each([
  { registered: undefined, blocker: 'windows-installer' },
  { registered: 'D:\\Noriva', blocker: 'windows-installer' },
  // Found to be the same folder, which this machine doesn't have.
  { registered: 'c:\\users\\MIKA\\Noriva\\', blocker: 'windows-folder' },
  { registered: 'C:\\Users\\Mika\\Noriva', appName: 'Noriva Staging', blocker: 'windows-staging' },
])('on Windows, a copy of $registered is stopped by $blocker', ({ registered, blocker, ...application }) => {
  const installation = {
    platform: 'win32',
    executable: 'C:\\Users\\Mika\\Noriva\\Noriva.exe',
    ...application,
  };
  expect(blockerOf({ ...installation, installedFolder: () => registered })).toBe(blocker);
});

describe('the folder that the installer wrote down', () => {
  const ID = 'com.korvanelabs.noriva.desktop';

  /** The system's registry tool, as a program that exports one key. */
  function installRegistry(script: string): void {
    const tool = join(folder, 'System32', 'reg.exe');
    mkdirSync(join(folder, 'System32'));
    // The first line has the system run the script with the Node that runs the tests. That and the
    // execute bit work only on POSIX, hence the condition on the test.
    writeFileSync(tool, `#!${process.execPath}\n${script}`);
    chmodSync(tool, 0o755);
    vi.stubEnv('SystemRoot', folder);
  }

  test.runIf(IS_POSIX)('is read through the system’s own registry tool', () => {
    // Backslashes are halved twice on the way, by this template and by the script's own strings.
    // The file ends up with C:\\Users, doubled as in a registry export, in UTF-16 with a byte
    // order mark.
    installRegistry(`
      const [verb, key, file] = process.argv.slice(2);
      if (verb !== 'export' || key !== 'HKCU\\\\Software\\\\${nsisGuid(ID)}') process.exit(1);
      const values = '"InstallLocation"="C:\\\\\\\\Users\\\\\\\\Zoë\\\\\\\\Noriva"';
      require('fs').writeFileSync(file, '\\ufeffWindows Registry Editor\\r\\n' + values + '\\r\\n', 'utf16le');
    `);
    expect(registeredInstallFolder(ID)).toBe('C:\\Users\\Zoë\\Noriva');
    // Another id leads to another key, for which the script exits with 1.
    expect(registeredInstallFolder('another.application')).toBeUndefined();
  });

  test('is none where there is no registry', () => {
    vi.stubEnv('SystemRoot', folder);
    expect(registeredInstallFolder(ID)).toBeUndefined();
  });

  // Escapes are undone and spaces after the closing quote are allowed, but other text there is
  // not. Of two locations the first counts, and a number is no location.
  test.each([
    ['"InstallLocation"="C:\\\\a \\"b\\""  \r\n', 'C:\\a "b"'],
    ['"ShortcutName"="Noriva"\r\n"InstallLocation"="D:\\\\x"\r\n"InstallLocation"="E:\\\\y"', 'D:\\x'],
    ['"InstallLocation"="C:\\\\a" and more', undefined],
    ['"InstallLocation"=dword:00000001', undefined],
  ])('%j names %j', (exported, location) => {
    expect(parseInstallLocation(exported)).toBe(location);
  });
});
