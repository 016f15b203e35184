/**
 * The client of the Windows input program: keys and pointer presses as events, the focus and a paste as requests.
 * The program runs from the first need for it; while keys are watched, it is brought back after every exit.
 */
import type { Schedule, Scheduled } from '../../base/schedule.ts';
import { messageOf } from '../../base/values/message-of.ts';
import { isFiniteNumber, recordOf, type StoredRecord, textOf } from '../../base/values/stored-values.ts';
import type { InputProgram } from './input-program.ts';

export const INPUT_TIMEOUT_MS = 3000;
const RESTART_MS = 1000;
const RESTART_MAX_MS = 60_000;

/** Times are milliseconds on the program's own clock. */
export type InputEvent =
  { type: 'key'; vk: number; scan: number; down: boolean; t: number } | { type: 'pointer'; t: number };

export interface FocusReading {
  app?: { path: string; name: string };
  element?: string;
  editable: boolean;
  /** A password field. */
  secure: boolean;
}

export type PasteOutcome =
  { ok: true; restored: boolean } | { ok: false; reason: 'focus_changed' | 'failed'; restored: boolean };

export interface WindowsInput {
  /** The mask names the Alt keys that are dictation keys: 1 the left, 2 the right. */
  setKeys: (enabled: boolean, altMask: number) => void;
  /** Without an answer nothing has the focus. */
  focus: () => Promise<FocusReading>;
  paste: (element: string, text: string, budgetMs: number) => Promise<PasteOutcome>;
  onInput: (listener: (event: InputEvent) => void) => void;
  /** The program ended while keys were watched: what was released since, nobody will hear. */
  onLost: (listener: () => void) => void;
  close: () => void;
}

export interface WindowsInputDeps {
  spawn: () => InputProgram;
  log: (line: string) => void;
  schedule: Schedule;
  timeoutMs?: number;
}

const NO_ANSWER: StoredRecord = {};

export function createWindowsInput(deps: WindowsInputDeps): WindowsInput {
  const { spawn, log, schedule, timeoutMs = INPUT_TIMEOUT_MS } = deps;
  const inputListeners: ((event: InputEvent) => void)[] = [];
  const lostListeners: (() => void)[] = [];
  const waiting = new Map<string, (answer: StoredRecord) => void>();
  let program: InputProgram | undefined;
  let keys = false;
  let altMask = 0;
  let lastRequest = 0;
  let restartMs = RESTART_MS;
  let restart: Scheduled | undefined;
  let closed = false;

  function running(): InputProgram | undefined {
    if (program) return program;
    let started: InputProgram;
    try {
      started = spawn();
    } catch (failure) {
      // The refusal of a program that a policy or a scanner blocks is thrown instead of reported.
      log(`[dictation] input helper: ${messageOf(failure)}`);
      exited();
      return undefined;
    }
    program = started;
    started.onLine((line) => program === started && heard(line));
    started.onExit(() => program === started && exited());
    if (keys) writeKeys(started);
    return started;
  }

  function writeKeys(to: InputProgram): void {
    to.write(JSON.stringify({ type: 'keys', enabled: keys, ...(altMask !== 0 && { altMask }) }));
  }

  function heard(line: string): void {
    restartMs = RESTART_MS;
    let message: StoredRecord;
    try {
      message = recordOf(JSON.parse(line));
    } catch {
      log('[dictation] input helper wrote a line that is not JSON');
      return;
    }
    const { type, requestId } = message;
    const event = inputEventOf(message);
    if (event) for (const listener of inputListeners) listener(event);
    else if (type === 'error') log(`[dictation] input helper: ${textOf(message.message) ?? 'unknown'}`);
    else if ((type === 'focus' || type === 'pasted') && typeof requestId === 'string') {
      waiting.get(requestId)?.(message);
    }
  }

  function forgetProgram(): void {
    program = undefined;
    restart?.cancel();
    for (const answer of [...waiting.values()]) answer(NO_ANSWER);
  }

  function exited(): void {
    forgetProgram();
    if (!keys) return;
    for (const listener of lostListeners) listener();
    restart = schedule(() => keys && running(), restartMs);
    restartMs = Math.min(restartMs * 2, RESTART_MAX_MS);
  }

  function request(command: object): Promise<StoredRecord> {
    if (closed) return Promise.resolve(NO_ANSWER);
    const requestId = String(++lastRequest);
    return new Promise((resolve) => {
      const answer = (message: StoredRecord) => {
        timeout.cancel();
        waiting.delete(requestId);
        resolve(message);
      };
      const timeout = schedule(() => answer(NO_ANSWER), timeoutMs);
      waiting.set(requestId, answer);
      running()?.write(JSON.stringify({ ...command, requestId }));
    });
  }

  return {
    setKeys(enabled, mask) {
      if (closed || (!enabled && !keys)) return;
      keys = enabled;
      altMask = enabled ? mask : 0;
      if (program) writeKeys(program);
      else if (enabled) running();
    },
    focus: async () => focusOf(await request({ type: 'focus' })),
    paste: async (element, text, budgetMs) =>
      outcomeOf(await request({ type: 'paste', element, text, budgetMs })),
    onInput: (listener) => void inputListeners.push(listener),
    onLost: (listener) => void lostListeners.push(listener),
    close() {
      closed = true;
      keys = false;
      const last = program;
      forgetProgram();
      last?.end();
    },
  };
}

function inputEventOf({ type, vk, scan, down, t }: StoredRecord): InputEvent | undefined {
  if (!isFiniteNumber(t)) return undefined;
  if (type === 'pointer') return { type, t };
  const isKey = type === 'key' && isFiniteNumber(vk) && isFiniteNumber(scan) && typeof down === 'boolean';
  return isKey ? { type, vk, scan, down, t } : undefined;
}

function focusOf({ app, element, editable, secure }: StoredRecord): FocusReading {
  const { path, name } = recordOf(app);
  return {
    ...(typeof path === 'string' && typeof name === 'string' && { app: { path, name } }),
    ...(typeof element === 'string' && { element }),
    editable: editable === true,
    secure: secure === true,
  };
}

function outcomeOf({ ok, reason, ...answer }: StoredRecord): PasteOutcome {
  const restored = answer.restored === true;
  if (ok === true) return { ok, restored };
  return { ok: false, reason: reason === 'focus_changed' ? reason : 'failed', restored };
}
