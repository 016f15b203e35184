/**
 * The program that captures the computer's sound on Windows: where it lies, and one run of it, which is asked for a
 * single capture in a line of JSON and answers with frames of sound and news of its health.
 */
import { type Installation, programAt, startLineProgram } from '../../../base/line-program.ts';
import { oneOf, present, recordOf, type StoredRecord, textOf } from '../../../base/values/stored-values.ts';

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

export function systemAudioEntry(installation: Installation): string | undefined {
  return programAt(installation, 'win-audio', 'NorivaAudio.exe');
}

/** Given a release such as "10.0.22631". */
export function hasProcessLoopback(release: string): boolean {
  const build = Number(release.split('.')[2]);
  return Number.isInteger(build) && build >= PROCESS_LOOPBACK_BUILD;
}

export function launchSystemAudio(path: string, log: (line: string) => void): SystemAudioProcess {
  const program = startLineProgram(path, (message) => log(`[system-audio] ${message}`));
  return { ...program, end: program.closeInput, onExit: program.onEnd };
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
