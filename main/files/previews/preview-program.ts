/** The program that shows previews and the share sheet on Windows: where it lies, and the lines to and from it. */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { readLines } from '../../base/read-lines.ts';

export interface PreviewProgram {
  write: (line: string) => void;
  onLine: (listener: (line: string) => void) => void;
  /** Also when it could not start, and then maybe twice. */
  onEnd: (listener: () => void) => void;
  kill: () => void;
}

export function previewEntry(installation: {
  isPackaged: boolean;
  appPath: string;
  resourcesPath: string;
}): string | undefined {
  const folder = installation.isPackaged ? installation.resourcesPath : join(installation.appPath, 'build');
  const path = join(folder, 'win-preview', 'NorivaPreview.exe');
  return existsSync(path) ? path : undefined;
}

export function launchPreview(path: string, log: (line: string) => void): PreviewProgram {
  const child = spawn(path, [], { stdio: ['pipe', 'pipe', 'ignore'], windowsHide: true });
  child.on('error', ({ message }) => log(`[preview] ${message}`));
  // Its end is heard of by itself.
  child.stdin.on('error', () => undefined);
  return {
    write: (line) => void child.stdin.write(`${line}\n`),
    onLine: (listener) => readLines(child.stdout, listener),
    onEnd: (listener) => void child.on('exit', listener).on('error', listener),
    kill: () => void child.kill(),
  };
}
