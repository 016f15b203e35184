/**
 * The way of one dictation's audio to the transcriber: frame by frame over a socket of its own, or, after that
 * failed, whole over HTTP. Audio given before the transcriber is ready is held, so that the first words are never
 * lost to the time it takes to connect. A relay reports exactly one outcome, none once cancelled, and tries nothing
 * again by itself.
 */
import type WebSocket from 'ws';
import { isUnanswered, QuarroApiError } from '../../account/back-end/quarro-api-error.ts';
import { WrongAccount } from '../../account/sign-in/sign-in-errors.ts';
import type { Now, Schedule, Scheduled } from '../../base/schedule.ts';
import { UUID_IN_ANY_CASE } from '../../base/values/ids.ts';
import {
  hearingQuery,
  messageOf,
  type RelayResult,
  type RelayStart,
  resultOf,
  startMessage,
} from './relay-messages.ts';

export interface RelayDeps {
  url: string;
  platform: string;
  account: () => Promise<string | undefined>;
  /** Fails with `WrongAccount` once another account is signed in. */
  token: (owner: string) => Promise<string>;
  connect: (url: string, token: string) => WebSocket;
  hear: (
    owner: string,
    query: Record<string, string>,
    pcm: Uint8Array,
    signal: AbortSignal,
  ) => Promise<unknown>;
  log: (line: string) => void;
  now: Now;
  schedule: Schedule;
}

/** Offline where the transcriber was never reached or ready; failed where it was, and still gave no result. */
export type RelayFailure = 'offline' | 'failed';

export interface RelayHandlers {
  onResult: (result: RelayResult) => void;
  onFailed: (kind: RelayFailure, reason: string) => void;
  onReady?: () => void;
}

/** Nothing goes out before `open` or `replay`, of which only the first call counts. */
export interface DictationRelay {
  open: () => void;
  send: (pcm: Uint8Array) => void;
  /** The audio is complete: the result is due. */
  commit: () => void;
  replay: (pcm: Uint8Array) => void;
  cancel: () => void;
}

export type OpenRelay = (start: RelayStart, handlers: RelayHandlers) => DictationRelay;

export const COMMIT_TIMEOUT_MS = 6_000;
const NORMAL_CLOSE = 1000;
const ABNORMAL_CLOSE = 1006;
const COMMIT = JSON.stringify({ type: 'commit' });
const CANCEL = JSON.stringify({ type: 'cancel' });

export function relayUrl(apiUrl: string): string {
  return new URL('/agents/live-transcribe', apiUrl.replace(/^http/, 'ws')).href;
}

export function createDictationRelays(deps: RelayDeps): OpenRelay {
  return (start, handlers) => createRelay(deps, start, handlers);
}

function createRelay(deps: RelayDeps, start: RelayStart, handlers: RelayHandlers): DictationRelay {
  const { platform, log, now, schedule } = deps;
  // The dictation is that of whoever is signed in when it begins.
  const owner = deps.account().catch(() => undefined);
  const hearing = new AbortController();
  let opened = false;
  let ready = false;
  let over = false;
  let socket: WebSocket | undefined;
  let commitTimer: Scheduled | undefined;
  let held: (Uint8Array | 'commit')[] = [];
  let heldBytes = 0;

  const liveSocket = () => (ready && socket?.readyState === socket?.OPEN ? socket : undefined);

  async function begin(path: (owner: string) => Promise<void>): Promise<void> {
    if (over || opened) return;
    opened = true;
    const known = await owner;
    if (over) return;
    if (known) await path(known);
    else fail('failed', 'signed out');
  }

  async function connect(owner: string): Promise<void> {
    let token: string;
    try {
      token = await deps.token(owner);
    } catch (failure) {
      return fail(failure instanceof WrongAccount ? 'failed' : 'offline', 'no token');
    }
    if (over) return;
    const line = deps.connect(deps.url, token);
    socket = line;
    let connected = false;
    line.on('open', () => {
      connected = true;
      if (!over) line.send(startMessage(start, platform));
    });
    line.on('message', (frame, isBinary) => {
      if (!over && !isBinary) receive(String(frame));
    });
    // The close that follows decides.
    line.on('error', () => undefined);
    line.on('close', (code, reason) => {
      fail(!connected || code === ABNORMAL_CLOSE ? 'offline' : 'failed', `${code} ${reason}`.trimEnd());
    });
  }

  function receive(text: string): void {
    const message = messageOf(text);
    if (message.type === 'result') deliver(message);
    else if (message.type === 'ready' && !ready) becomeReady(message.connectionId);
  }

  function becomeReady(connectionId: unknown): void {
    ready = true;
    if (typeof connectionId === 'string' && UUID_IN_ANY_CASE.test(connectionId)) {
      log(`[dictation] relay ready connection_id=${connectionId} utc=${new Date(now()).toISOString()}`);
    }
    handlers.onReady?.();
    const waiting = held;
    held = [];
    heldBytes = 0;
    for (const each of waiting) {
      if (each === 'commit') commit();
      else send(each);
    }
  }

  function send(pcm: Uint8Array): void {
    if (over) return;
    const line = liveSocket();
    if (line) {
      line.send(pcm);
    } else if (heldBytes + pcm.length > (start.maxPendingBytes ?? Number.POSITIVE_INFINITY)) {
      fail('failed', 'audio_overflow');
    } else {
      held.push(pcm);
      heldBytes += pcm.length;
    }
  }

  /** A commit that had to wait gets its whole time again when it really goes out. */
  function commit(): void {
    if (over) return;
    commitTimer?.cancel();
    commitTimer = schedule(() => fail(ready ? 'failed' : 'offline', 'no result in time'), COMMIT_TIMEOUT_MS);
    const line = liveSocket();
    if (line) line.send(COMMIT);
    else if (!held.includes('commit')) held.push('commit');
  }

  async function hear(owner: string, pcm: Uint8Array): Promise<void> {
    let answer: unknown;
    try {
      answer = await deps.hear(owner, hearingQuery(start, platform), pcm, hearing.signal);
    } catch (failure) {
      const reason = failure instanceof QuarroApiError ? `http ${failure.shownStatus}` : 'no result';
      return fail(isUnanswered(failure) ? 'offline' : 'failed', reason);
    }
    if (!over) deliver(answer);
  }

  function deliver(answer: unknown): void {
    const result = resultOf(answer);
    if (result) {
      end();
      handlers.onResult(result);
    } else {
      fail('failed', 'bad result');
    }
  }

  function fail(kind: RelayFailure, reason: string): void {
    if (over) return;
    end();
    log(`[dictation] relay ${kind} (${reason})`);
    handlers.onFailed(kind, reason);
  }

  function end(): void {
    over = true;
    commitTimer?.cancel();
    hearing.abort();
    socket?.close(NORMAL_CLOSE);
    socket = undefined;
    held = [];
  }

  return {
    open: () => void begin(connect),
    replay: (pcm) => void begin((owner) => hear(owner, pcm)),
    send,
    commit,
    cancel() {
      liveSocket()?.send(CANCEL);
      end();
    },
  };
}
