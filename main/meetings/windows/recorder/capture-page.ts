/**
 * The hidden page in which all sound is captured, as the recorder sees it: made when it is first needed and again
 * after its death, asked by commands that each wait for their reply, and believed only where its reports are whole.
 */
import type { Schedule } from '../../../base/schedule.ts';
import { filledText, oneOf, recordOf } from '../../../base/values/stored-values.ts';
import {
  CAPTURE_PROBLEMS,
  type CaptureCommand,
  type CaptureReports,
  type CaptureRequest,
} from './capture-messages.ts';
import { CaptureStartError } from './capture-start-error.ts';

const COMMAND_TIMEOUT_MS = 20_000;
const LONGEST_DEVICE_ID = 400;
/**
 * Both words of an event must match, so "sourceInterrupted" passes while "two words" fails on its
 * space and drops the whole event.
 */
const EVENT_WORD = /^\w{1,40}$/;

export interface CaptureWindow {
  loaded: Promise<unknown>;
  sendCommand: (command: CaptureCommand) => void;
  sendSystemAudio: (frame: Uint8Array) => void;
  /** As if a person had pressed something in it: only then may a page ask to capture the display. */
  activate: () => Promise<unknown>;
  destroy: () => void;
}

export type OpenCaptureWindow = (listeners: {
  report: (name: unknown, ...fields: unknown[]) => void;
  died: (reason: string) => void;
}) => CaptureWindow;

export interface PageListeners extends Omit<CaptureReports, 'reply' | 'event'> {
  event: (kind: string, detail: string) => void;
  died: (reason: string) => void;
}

export type CapturePage = ReturnType<typeof createCapturePage>;

/**
 * One window is current at a time, opened by whichever call first needs it. Each command parks a
 * resolver in `waiting` under its id; a reply, the timeout, or the closing of the page calls it,
 * and `answerIn` turns the outcome into a value or an error.
 */
export function createCapturePage(openWindow: OpenCaptureWindow, schedule: Schedule, on: PageListeners) {
  let current: CaptureWindow | undefined;
  let isRetired = false;
  // Counts on across windows, so an id is not used again after the page is replaced.
  let lastId = 0;
  const waiting = new Map<unknown, (reply: unknown) => void>();

  function open(): CaptureWindow {
    const window = openWindow({
      report(name, ...fields) {
        // A window that has been replaced or closed may still report; its words must not reach the
        // listeners or settle commands meant for its successor.
        if (current !== window) return;
        // A reply that arrives after its timeout finds no entry and is dropped.
        if (name === 'reply') waiting.get(recordOf(fields[0]).id)?.(fields[0]);
        else passOn(on, name, fields);
      },
      died(reason) {
        if (current !== window) return;
        // The listener goes first: the recorder fails the waiting commands with the reason of the
        // death, and the general message from `close` then comes too late to replace it.
        on.died(reason);
        close();
      },
    });
    window.loaded.catch(() => current === window && close());
    return window;
  }

  async function loaded(): Promise<CaptureWindow> {
    if (isRetired) throw new Error('the capture page was closed');
    // Callers that arrive while the page loads share this window rather than opening a second one.
    current ??= open();
    const window = current;
    await window.loaded;
    // The page may have been closed or replaced during the wait, and a command sent to the old
    // window would have its reply ignored.
    if (current !== window) throw new Error('the capture page was closed');
    return window;
  }

  async function command(request: CaptureRequest): Promise<unknown> {
    const window = await loaded();
    const id = ++lastId;
    const replied = new Promise((resolve) => waiting.set(id, resolve));
    // The timeout settles the command with a reply that lacks `ok`, so it fails through `answerIn`
    // like a refusal by the page.
    const timeout = schedule(
      () => waiting.get(id)?.({ error: `the capture page did not answer ${request.type}` }),
      COMMAND_TIMEOUT_MS,
    );
    try {
      window.sendCommand({ id, ...request });
      return answerIn(await replied, request);
    } finally {
      timeout.cancel();
      waiting.delete(id);
    }
  }

  function failCommands(error: string): void {
    // Settling twice is harmless, since a promise keeps its first result. The entries are removed
    // by each command's own `finally`.
    for (const settle of waiting.values()) settle({ error });
  }

  /** What still waits for this page fails now: by its timeout it would be held against the next one. */
  function close(): void {
    const window = current;
    // Cleared before the window is destroyed, because destroying it reports `died` again, which is
    // then ignored.
    current = undefined;
    window?.destroy();
    failCommands('the capture page was closed');
  }

  return {
    command,
    failCommands,
    close,
    /** No other is made: nobody would be left to close it. */
    retire(): void {
      isRetired = true;
    },
    exists: () => current !== undefined,
    load: async () => void (await loaded()),
    activate: async () => void (await (await loaded()).activate()),
    sendSystemAudio: (frame: Uint8Array) => current?.sendSystemAudio(frame),
  };
}

/**
 * Only a literal `true` counts as success. A known problem becomes a `CaptureStartError`, anything
 * else a plain error, so a bare `{ ok: false }` to a stop reads "stop failed".
 */
function answerIn(reply: unknown, { type }: CaptureRequest): unknown {
  const { ok, value, error, problem } = recordOf(reply);
  if (ok === true) return value;
  const message = filledText(error) ?? `${type} failed`;
  const known = oneOf(CAPTURE_PROBLEMS, problem);
  throw known ? new CaptureStartError(known, message) : new Error(message);
}

function passOn(on: PageListeners, name: unknown, [first, second, third]: unknown[]): void {
  const source = oneOf(['mic', 'system'], first);
  switch (name) {
    case 'chunk':
      if (first instanceof Uint8Array) on.chunk(first);
      break;
    case 'pcm':
      if (source && typeof second === 'number' && third instanceof Uint8Array) on.pcm(source, second, third);
      break;
    case 'level':
      // The bounds also refuse NaN, which fails both comparisons.
      if (source && typeof second === 'number' && second >= 0 && second <= 1) on.level(source, second);
      break;
    case 'dictationPcm':
      if (typeof first === 'string' && second instanceof Uint8Array) on.dictationPcm(first, second);
      break;
    case 'microphone':
      if (first === null || (typeof first === 'string' && first.length <= LONGEST_DEVICE_ID))
        on.microphone(first);
      break;
    case 'event':
      if (isEventWord(first) && isEventWord(second)) on.event(first, second);
      break;
    case 'devicesChanged':
      on.devicesChanged();
      break;
    case 'dictationEnded':
    case 'log':
    case 'failed':
      on[name](String(first));
      break;
  }
}

function isEventWord(value: unknown): value is string {
  return typeof value === 'string' && EVENT_WORD.test(value);
}
