/** The programs that come with the application on Windows: where they lie, and the lines to and from one that runs. */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { readLines } from './read-lines.ts';

export interface Installation {
  isPackaged: boolean;
  appPath: string;
  resourcesPath: string;
}

export interface LineProgram {
  write: (line: string) => void;
  onLine: (listener: (line: string) => void) => void;
  /** After its last line. Also when it could not start, and then maybe twice. */
  onEnd: (listener: () => void) => void;
  /** It may end by itself now. */
  closeInput: () => void;
  kill: () => void;
}

export function programAt(
  { isPackaged, appPath, resourcesPath }: Installation,
  folder: string,
  name: string,
  exists: (path: string) => boolean = existsSync,
): string | undefined {
  const path = join(isPackaged ? resourcesPath : join(appPath, 'build'), folder, name);
  return exists(path) ? path : undefined;
}

export function startLineProgram(path: string, complain: (message: string) => void): LineProgram {
  const child = spawn(path, [], { stdio: ['pipe', 'pipe', 'ignore'], windowsHide: true });
  child.on('error', ({ message }) => complain(message));
  // A write to a program that has just ended: its end is heard of by itself.
  child.stdin.on('error', () => undefined);
  return {
    write: (line) => void child.stdin.write(`${line}\n`),
    onLine: (listener) => readLines(child.stdout, listener),
    // Not at its exit, which can overtake a last line that says why.
    onEnd: (listener) => void child.on('close', listener).on('error', listener),
    closeInput: () => void child.stdin.end(),
    kill: () => void child.kill(),
  };
}
