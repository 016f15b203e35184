/** The real recorder, with a page and runs of the system-audio program whose parts a test plays. */
import { open } from 'node:fs/promises';
import { onTestFinished, vi } from 'vitest';
import type { Schedule } from '../../../base/schedule.ts';
import type { CaptureCommand } from './capture-messages.ts';
import type { OpenCaptureWindow } from './capture-page.ts';
import { createMeetingRecorder, type RecorderDeps } from './meeting-recorder.ts';
import type { SystemAudioProcess } from './system-audio.ts';

export const INPUTS = [
  { uid: 'built-in', name: 'Built-in', transport: 'other', isDefault: true },
  { uid: 'usb', name: 'Headset', transport: 'other' },
];
export const STARTED = { type: 'started', api: 'process' };

/**
 * `asked` holds the parsed lines written to the program. `say` and `exit` do nothing until the
 * recorder has attached its listeners.
 */
interface ProgramRun {
  asked: object[];
  say: (line: object | string) => void;
  exit: () => void;
}

/**
 * Plays both outer sides of the recorder and keeps what each was sent. Change `replies` or
 * `firstLines` before the step that should meet them, as they are read when a command or start
 * line arrives.
 */
export function playedCapture(schedule: Schedule, settings: Partial<RecorderDeps> = {}) {
  const windows: (Parameters<OpenCaptureWindow>[0] & { destroyed: boolean })[] = [];
  const played = {
    windows,
    commands: [] as CaptureCommand[],
    frames: [] as Uint8Array[],
    activations: 0,
    log: [] as string[],
    /** The page's reply by the command's type; null for none. */
    replies: new Map<CaptureCommand['type'], object | null>([
      ['inputs', { ok: true, value: INPUTS }],
      ['stop', { ok: true, value: { speechSeconds: 30 } }],
    ]),
    runs: [] as ProgramRun[],
    /** What the next runs answer to their start; null for nothing. Later ones start. */
    firstLines: [] as (object | null)[],
    types: () => played.commands.map(({ type }) => type),
    // Speaks as the newest window, which may already be destroyed; the page code then ignores the
    // report.
    report: (name: string, ...fields: unknown[]) => windows.at(-1)?.report(name, ...fields),
    // The settings are spread last, so a test can replace any part, and an explicit `systemAudio:
    // undefined` takes the program away.
    recorder: () =>
      createMeetingRecorder({
        openWindow,
        systemAudio,
        windowsRelease: '10.0.20348',
        pid: 7,
        schedule,
        log: (line) => played.log.push(line),
        ...settings,
      }),
  };

  const openWindow: OpenCaptureWindow = (listeners) => {
    const window = { ...listeners, destroyed: false };
    windows.push(window);
    return {
      loaded: Promise.resolve(),
      sendCommand(command) {
        played.commands.push(command);
        const reply = played.replies.get(command.type);
        // A type without an entry succeeds, and null stays silent. The reply arrives before
        // `sendCommand` returns, which works because the command is registered as waiting before
        // it is sent.
        if (reply !== null) window.report('reply', { id: command.id, ...(reply ?? { ok: true }) });
      },
      sendSystemAudio: (frame) => played.frames.push(frame),
      activate: async () => played.activations++,
      // Only marks the window; unlike the real one, it does not report `died`.
      destroy: () => Object.assign(window, { destroyed: true }),
    };
  };

  function systemAudio(): SystemAudioProcess {
    const run: ProgramRun = { asked: [], say() {}, exit() {} };
    played.runs.push(run);
    return {
      write(line) {
        // `push` returns the new length, so only the first line written, the start, gets an
        // answer.
        if (run.asked.push(JSON.parse(line)) > 1) return;
        // The default replaces only a missing entry; a null stays null and leaves the start
        // unanswered.
        const [first = STARTED] = played.firstLines.splice(0, 1);
        // Deferred so that `run.say` is looked up after the current synchronous code, which may
        // still be attaching its listener.
        if (first) queueMicrotask(() => run.say(first));
      },
      end() {},
      onLine(listener) {
        // A string goes through untouched, which lets a test send a line that is not JSON.
        run.say = (line) => listener(typeof line === 'string' ? line : JSON.stringify(line));
      },
      onExit(listener) {
        run.exit = listener;
      },
    };
  }

  return played;
}

/** Nothing can be written through an open file until the answer is called, or the test ends. */
export async function fillDisk(): Promise<() => void> {
  // Opened only to reach the prototype that open files share; the executable of the running
  // process is a file that is sure to exist.
  const file = await open(process.execPath);
  await file.close();
  const full = new Error('ENOSPC: no space left on device, write');
  const writes = ['appendFile', 'writeFile'].map((name) =>
    vi.spyOn(Object.getPrototypeOf(file), name).mockRejectedValue(full),
  );
  const free = () => {
    for (const write of writes) write.mockRestore();
  };
  onTestFinished(free);
  return free;
}
