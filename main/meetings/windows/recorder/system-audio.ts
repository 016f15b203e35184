/**
 * The program that captures the computer's sound on Windows: where it lies, and one run of it, which is asked for a
 * single capture in a line of JSON and answers with frames of sound and news of its health.
 */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { readLines } from '../../../base/read-lines.ts';
import { oneOf, present, recordOf, type StoredRecord, textOf } from '../../../base/values/stored-values.ts';

const EXE = 'NorivaAudio.exe';
/** The first build of Windows that can capture the sound of one process. */
const PROCESS_LOOPBACK_BUILD = 20348;
/** 100 ms of 16-bit mono samples at 48 kHz. */
const FRAME_BYTES = 9_600;
const HEALTH = ['ok', 'permission_denied', 'device_lost', 'stream_error'] as const;

export type SystemAudioEvent =
  | { type: 'started'; api: 'process' | 'endpoint' }
  | { type: 'pcm'; data: Uint8Array }
  | { type: 'health'; state: (typeof HEALTH)[number]; detail?: string }
  | { type: 'rebuilt'; why: 'device_changed' | 'device_lost' };

export type SystemAudioMode = { mode: 'app'; app: string } | { mode: 'exclude'; pid: number };

export interface SystemAudioProcess {
  write: (line: string) => void;
  end: () => void;
  onLine: (listener: (line: string) => void) => void;
  onExit: (listener: () => void) => void;
}

export interface SystemAudioRun {
  /** Nothing is heard of the run afterwards, not even its exit. */
  stop: () => void;
}

interface ApplicationFolders {
  isPackaged: boolean;
  appPath: string;
  resourcesPath: string;
}

export function systemAudioEntry({
  isPackaged,
  appPath,
  resourcesPath,
}: ApplicationFolders): string | undefined {
  const path = join(isPackaged ? resourcesPath : join(appPath, 'build'), 'win-audio', EXE);
  return existsSync(path) ? path : undefined;
}

/** Given a release such as "10.0.22631". */
export function hasProcessLoopback(release: string): boolean {
  const build = Number(release.split('.')[2]);
  return Number.isInteger(build) && build >= PROCESS_LOOPBACK_BUILD;
}

export function launchSystemAudio(path: string, log: (line: string) => void): SystemAudioProcess {
  const child = spawn(path, [], { windowsHide: true, stdio: ['pipe', 'pipe', 'ignore'] });
  child.on('error', ({ message }) => log(`[system-audio] ${message}`));
  child.stdin.on('error', () => undefined);
  return {
    write: (line) => void child.stdin.write(`${line}\n`),
    end: () => void child.stdin.end(),
    onLine: (listener) => readLines(child.stdout, listener),
    // Not at its exit, which can overtake a last line that says why.
    onExit: (listener) => void child.once('close', listener).once('error', listener),
  };
}

type RunOptions = SystemAudioMode & {
  spawn: () => SystemAudioProcess;
  log: (line: string) => void;
  onEvent: (event: SystemAudioEvent) => void;
};

export function startSystemAudio({ spawn, log, onEvent, ...mode }: RunOptions): SystemAudioRun {
  const program = spawn();
  let isOver = false;

  function read(line: string): StoredRecord {
    try {
      return recordOf(JSON.parse(line));
    } catch {
      log('[system-audio] the helper wrote a line that is not JSON');
      return {};
    }
  }

  program.onLine((line) => {
    if (isOver) return;
    const said = read(line);
    const event = toEvent(said);
    if (event) onEvent(event);
    else if (said.type === 'error') log(`[system-audio] ${String(said.message)}`);
  });
  program.onExit(() => {
    if (isOver) return;
    isOver = true;
    onEvent({ type: 'health', state: 'stream_error', detail: 'the helper exited' });
  });
  program.write(JSON.stringify({ type: 'start', ...mode }));

  return {
    stop() {
      if (isOver) return;
      isOver = true;
      program.write(JSON.stringify({ type: 'stop' }));
      program.end();
    },
  };
}

function toEvent(said: StoredRecord): SystemAudioEvent | undefined {
  switch (said.type) {
    case 'started': {
      const api = oneOf(['process', 'endpoint'], said.api);
      return api && { type: 'started', api };
    }
    case 'pcm': {
      const data = Buffer.from(textOf(said.data) ?? '', 'base64');
      return data.length === FRAME_BYTES ? { type: 'pcm', data } : undefined;
    }
    case 'health': {
      const state = oneOf(HEALTH, said.state);
      return state && present({ type: 'health', state, detail: textOf(said.detail) });
    }
    case 'rebuilt': {
      const why = oneOf(['device_changed', 'device_lost'], said.why);
      return why && { type: 'rebuilt', why };
    }
    default:
      return undefined;
  }
}
