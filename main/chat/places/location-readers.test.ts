import { chmodSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { IS_POSIX } from '../../base/fixtures/posix.fixture.ts';
import { folderWith } from '../../files/folder.fixture.ts';
import { windowsLocationReader } from './location-readers.ts';

test.runIf(IS_POSIX)(
  'Windows’ own PowerShell is asked, and no namesake that is found before it',
  async () => {
    const own = 'System32/WindowsPowerShell/v1.0/powershell.exe';
    const folder = folderWith({
      [own]: '#!/bin/sh\necho \'{"access":"denied"}\'\n',
      'powershell.exe': '#!/bin/sh\necho \'{"access":"granted"}\'\n',
    });
    for (const program of [own, 'powershell.exe']) chmodSync(join(folder, program), 0o755);
    vi.stubEnv('SystemRoot', folder);
    vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
    expect(await windowsLocationReader()(false)).toEqual({ access: 'denied' });
  },
);
