/**
 * Which programs use the microphone and the speakers. A scanner in PowerShell prints the list once a second; the
 * reader keeps one running and answers from its last line, so that asking never waits.
 */
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { readLines } from '../../../base/read-lines.ts';
import { elapsed, type Now } from '../../../base/schedule.ts';
import { filledText, present, readAll, recordOf } from '../../../base/values/stored-values.ts';
import type { Rectangle } from '../../../live/panel/panel-messages.ts';
import { MIC_SESSIONS_SCRIPT } from './mic-sessions-script.ts';

const RESTART_SILENT_MS = 45_000;
/** Long enough for a scanner that hangs to be replaced before every call seems to have ended. */
const FORGET_LIST_MS = 90_000;

export interface AudioUse {
  /** The full path of the program's executable. */
  id: string;
  input: boolean;
  output: boolean;
  inputEndpoints?: string[];
  name?: string;
  /** Its biggest window, in physical pixels. */
  window?: Rectangle;
}

export interface AudioScan {
  apps: AudioUse[];
  /** Every microphone of the computer; unknown while there is no list. */
  captureEndpoints?: string[];
}

export interface Scanner {
  stdout: Readable;
  on: (event: 'exit' | 'error', listener: () => void) => unknown;
  kill: () => unknown;
}

export interface MicUsageReader {
  read: () => AudioScan;
  close: () => void;
}

const NO_LIST: AudioScan = { apps: [] };

export function createMicUsageReader(
  start: () => Scanner = startScanner,
  now: Now = elapsed,
): MicUsageReader {
  let scanner: Scanner | undefined;
  let lastLineAt = 0;
  let latest = NO_LIST;
  let latestAt = 0;

  function launch(): void {
    const launched = start();
    scanner = launched;
    lastLineAt = now();
    readLines(launched.stdout, (line) => {
      const scan = scanner === launched && parseMicSessions(line);
      if (!scan) return;
      latest = scan;
      latestAt = now();
      lastLineAt = latestAt;
    });
    const forget = () => {
      if (scanner === launched) scanner = undefined;
    };
    launched.on('exit', forget);
    launched.on('error', forget);
  }

  function stop(): void {
    const stopped = scanner;
    scanner = undefined;
    stopped?.kill();
  }

  return {
    read() {
      const at = now();
      if (at - lastLineAt >= RESTART_SILENT_MS) stop();
      try {
        if (!scanner) launch();
      } catch {
        // A policy that forbids PowerShell can refuse at once instead of by an event. The next read tries again.
      }
      return at - latestAt >= FORGET_LIST_MS ? NO_LIST : latest;
    },
    close() {
      latest = NO_LIST;
      stop();
    },
  };
}

/** Starts the scanner by its full path: Windows looks for a bare name in the current folder first. */
function startScanner(): Scanner {
  const windows = process.env.SystemRoot ?? 'C:\\Windows';
  const script = Buffer.from(MIC_SESSIONS_SCRIPT, 'utf16le').toString('base64');
  return spawn(
    join(windows, 'System32', 'WindowsPowerShell', 'v1.0', 'powershell.exe'),
    ['-NoProfile', '-NonInteractive', '-EncodedCommand', script],
    {
      windowsHide: true,
      stdio: ['ignore', 'pipe', 'ignore'],
      env: { ...process.env, NORIVA_PARENT_PID: String(process.pid) },
    },
  );
}

export function parseMicSessions(line: string): AudioScan | undefined {
  try {
    const { apps, captureEndpoints } = recordOf(JSON.parse(line));
    if (!Array.isArray(apps) || !isEndpointList(captureEndpoints)) return undefined;
    return { apps: readAll(apps, audioUseOf), captureEndpoints };
  } catch {
    return undefined;
  }
}

function audioUseOf(value: unknown): AudioUse | undefined {
  const { path, input, output, inputEndpoints, name, window } = recordOf(value);
  if (typeof path !== 'string') return undefined;
  return present({
    id: path,
    input: input === true,
    output: output === true,
    inputEndpoints: isEndpointList(inputEndpoints) ? inputEndpoints : undefined,
    name: filledText(name),
    window: isRect(window) ? toRect(window) : undefined,
  });
}

function isEndpointList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every(filledText);
}

type Rect = [x: number, y: number, width: number, height: number];

function isRect(value: unknown): value is Rect {
  return (
    Array.isArray(value) &&
    value.length === 4 &&
    value.every(Number.isInteger) &&
    value[2] > 0 &&
    value[3] > 0
  );
}

function toRect([x, y, width, height]: Rect): Rectangle {
  return { x, y, width, height };
}
