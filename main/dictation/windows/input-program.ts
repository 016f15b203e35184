/** Finds and starts the program that watches the keys, reads the focus and pastes on Windows. */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { readLines } from '../../base/read-lines.ts';
import { schedule } from '../../base/schedule.ts';

/** From the closing of its input to its kill. */
export const END_GRACE_MS = 5000;

export interface InputProgram {
  write: (line: string) => void;
  onLine: (listener: (line: string) => void) => void;
  /** Also when it could not start, and then maybe twice. */
  onExit: (listener: () => void) => void;
  end: () => void;
}

export function inputEntry(
  { isPackaged, appPath, resourcesPath }: { isPackaged: boolean; appPath: string; resourcesPath: string },
  exists: (path: string) => boolean = existsSync,
): string | undefined {
  const path = join(isPackaged ? resourcesPath : join(appPath, 'build'), 'win-input', 'NorivaInput.exe');
  return exists(path) ? path : undefined;
}

export function launchInput(path: string, log: (line: string) => void): InputProgram {
  const child = spawn(path, [], { stdio: ['pipe', 'pipe', 'ignore'], windowsHide: true });
  child.on('error', ({ message }) => log(`[dictation] input helper: ${message}`));
  child.stdin.on('error', () => undefined);

  return {
    write: (line) => void child.stdin.write(`${line}\n`),
    onLine: (listener) => readLines(child.stdout, listener),
    onExit: (listener) => void child.on('exit', listener).on('error', listener),
    end() {
      child.stdin.end();
      schedule(() => child.kill(), END_GRACE_MS);
    },
  };
}
