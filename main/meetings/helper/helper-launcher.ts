/** Finds the macOS helper program and starts it: commands go to it as lines of JSON, and messages come back so. */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { readLines } from '../../base/read-lines.ts';
import type { SpawnHelper } from './helper-protocol.ts';

export const HELPER_NAME = 'NorivaMacHelper';
const LAST_LINES_MS = 250;

export interface ApplicationFacts {
  isPackaged: boolean;
  appPath: string;
  exePath: string;
}

export function helperEntry(
  { isPackaged, appPath, exePath }: ApplicationFacts,
  exists: (path: string) => boolean = existsSync,
): string | undefined {
  const candidates = isPackaged
    ? [resolve(dirname(exePath), '..', 'Helpers', HELPER_NAME)]
    : ['debug', 'release'].map((build) =>
        resolve(appPath, 'native', 'mac-helper', '.build', build, HELPER_NAME),
      );
  return candidates.find((path) => exists(path));
}

/** Without a data folder the helper keeps its meetings in its own. */
export function createHelperLauncher(
  path: string,
  log: (line: string) => void,
  dataFolder?: string,
): SpawnHelper {
  const unreadable = () => log('[meeting] helper wrote a line that is not JSON');

  return () => {
    const env = { ...process.env, ...(dataFolder && { NORIVA_MEETING_DATA: dataFolder }) };
    const child = spawn(path, [], { env });
    const exit = new Promise<number | undefined>((exited) => {
      // The exit can overtake the last lines, which may report a meeting: they get a moment to arrive.
      child.once('exit', (code) => setTimeout(exited, LAST_LINES_MS, code ?? undefined).unref());
      child.once('close', (code) => exited(code ?? undefined));
      child.on('error', () => child.pid === undefined && exited(undefined));
    });
    child.stdin.on('error', () => undefined);
    readLines(child.stderr, (line) => line.trim() && log(`[meeting] ${line}`));

    return {
      send: (command) => void child.stdin.write(`${JSON.stringify(command)}\n`),
      onMessage(listener) {
        const take = (line: string) => {
          try {
            listener(JSON.parse(line));
          } catch {
            unreadable();
          }
        };
        readLines(child.stdout, take, { tooLong: unreadable });
      },
      onExit: (listener) => void exit.then(listener),
      kill: () => void child.kill('SIGTERM'),
    };
  };
}
