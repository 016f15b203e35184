/**
 * The application starts its helpers as it would the real ones. Here each start learns where the computer can be
 * reached, and a stand-in program is handed to Node, since Windows runs no script that is named like a program.
 */
import { ChildProcess } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join, win32 } from 'node:path';
import installed from '../../programs/installed.json';
import { app } from '../application/app.ts';
import { played } from '../computer/platform.ts';
import { system } from '../computer/system.ts';
import { pageServer } from '../pages/page-server.ts';

/** What `spawn`, `execFile` and `fork` all hand to the child process that they have made. */
interface Start {
  file: string;
  args: string[];
  envPairs: string[];
}

if (played === 'win32') process.env.SystemRoot ??= String.raw`C:\Windows`;

let computer = '';
void pageServer().then((address) => {
  computer = address;
});

function standInFor(file: string): string | undefined {
  const place = Object.values(installed).find((each) => win32.basename(each) === win32.basename(file));
  const script = place && join(app.getAppPath(), place);
  return script && existsSync(script) ? script : undefined;
}

const spawn = Reflect.get(ChildProcess.prototype, 'spawn');
Reflect.set(ChildProcess.prototype, 'spawn', function (this: ChildProcess, start: Start) {
  const script = standInFor(start.file);
  return spawn.call(this, {
    ...start,
    ...(script && { file: process.execPath, args: [process.execPath, script, ...start.args.slice(1)] }),
    envPairs: [
      ...start.envPairs,
      `NORIVA_COMPUTER=${computer}`,
      `NORIVA_COLOURS=${system.dark ? 'dark' : 'light'}`,
    ],
  });
});
