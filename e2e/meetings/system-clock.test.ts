/** Whatever a language's habit is, a computer that shows 24 hours does so everywhere. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { IS_POSIX } from '../../main/base/fixtures/posix.fixture.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { beginAskedCall } from './floating-panel.ts';
import { meetingUnderWay } from './recorded-meeting.ts';

/** The registry tool of a computer whose short times are written so. */
function installRegistry(home: string, shortTime: string): string {
  mkdirSync(join(home, 'System32'));
  const script = `#!/bin/sh\n[ "$4" = sShortTime ] && echo '    sShortTime    REG_SZ    ${shortTime}'\n`;
  writeFileSync(join(home, 'System32', 'reg.exe'), script, { mode: 0o755 });
  return home;
}

test.runIf(IS_POSIX)('the panel, the tray and the settings show 24 hours', async ({ start, home }) => {
  const environment = { SystemRoot: installRegistry(home, 'HH:mm') };
  const application = await start({ platform: 'win32', environment });
  const window = await signedInWindow(application);
  const panel = await beginAskedCall(application, window);
  await panel.getByRole('button', { name: 'Start', exact: true }).click();
  await meetingUnderWay(window);
  await application.control('say', 'Well well, good morning.');
  await panel.getByRole('button', { name: 'Zoom meeting · taking notes' }).click();
  await expect.poll(() => panel.locator('time').first().innerText()).toMatch(/^\d\d:\d\d$/);
  await window.evaluate(() => globalThis.window.noriva.liveMeeting.end());

  const row = (name: string) => application.desktop.getByRole('menuitem', { name, exact: true });
  await row('Until tomorrow').click();
  await row('Resume meeting notes (Paused until tomorrow 08:00)').waitFor();
  await row('Turn off…').click();
  await window.getByText('Paused until tomorrow 08:00').waitFor();
});
