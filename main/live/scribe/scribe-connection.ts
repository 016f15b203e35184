/**
 * One connection to the realtime speech service: it carries a stretch of a meeting's audio there, and turns what
 * comes back into events. It never logs and never tries again: it ends with an outcome, and its owner decides.
 */
import type { ScribeSession } from '../../account/back-end/product-ai.ts';
import { present } from '../../base/values/stored-values.ts';
import type { MixedFrame } from '../delivery/mixer.ts';
import { createFinalCommit, createPauseCommits } from './commits.ts';
import { type ContextDeps, createContext } from './connection-context.ts';
import { outcomeOf, type ScribeClose, type ScribeError } from './outcomes.ts';
import {
  audioChunk,
  BYTES_PER_MS,
  commitChunk,
  companionsOf,
  connectionUrl,
  predictsTurns,
  SCRIBE_AUDIO_FORMAT,
  SCRIBE_SAMPLE_RATE,
} from './requests.ts';
import { type ConnectionStats, emptyStats } from './scribe-events.ts';
import { parseServerMessage, type ScribeMessage, type SessionStarted } from './server-messages.ts';
import { createTranscripts } from './transcripts.ts';

const START_WAIT_MS = 10_000;
/** A server that says nothing for this long, while at least that much audio went out, is gone. */
const SILENT_SERVER_MS = 10_000;
const SILENT_AUDIO_MS = 3000;
const BUFFERED_AUDIO_MS = 15_000;
const JSON_BYTES_PER_AUDIO_MS = (BYTES_PER_MS * 4) / 3;
const IDLE_CLOSE_MS = 14_000;

const OPEN = 1;
const NORMAL_CLOSE = 1000;

/** What is used of a WebSocket. */
export interface ScribeSocket {
  readonly readyState: number;
  readonly bufferedAmount: number;
  send(data: string): void;
  close(code: number): void;
  on(event: 'message', listener: (data: { toString: () => string }, isBinary: boolean) => void): unknown;
  on(event: 'close', listener: (code: number) => void): unknown;
  on(event: 'error', listener: () => void): unknown;
}

export interface ScribeConnectionDeps extends ContextDeps {
  session: ScribeSession;
  /** With no header at all: nothing of the account goes to the service. */
  connect: (url: string) => ScribeSocket;
  previousText?: string;
  /** The meeting's time through which lines are on show already. */
  displayThroughMs?: number;
}

export interface ScribeConnection {
  /** Frames must follow each other without gaps: the service's times count from the first. */
  send: (frame: MixedFrame) => void;
  /** Asks for the last words, and ends when they are in. */
  finish: () => void;
  /** Ends at once, without another event. */
  close: () => void;
  started: () => boolean;
  stats: () => ConnectionStats;
}

export function openScribeConnection(deps: ScribeConnectionDeps): ScribeConnection {
  const { session, now, previousText, displayThroughMs = 0 } = deps;
  const stats = emptyStats(session.connectionId, predictsTurns(session.url));
  const context = createContext(stats, deps);
  const { emit, batch } = context;
  const startWait = context.timer();
  const pauseCommits = createPauseCommits(context);
  const finalCommit = createFinalCommit(context, (reason) => end({ outcome: 'ended', reason }));
  const transcripts = createTranscripts(context, {
    companions: companionsOf(session.url),
    spellings: session.spellings,
    pauseCommits,
    finalCommit,
    isFinishing: () => isFinishing,
    speechThrough: () => speechThroughMs / 1000,
  });

  const held: MixedFrame[] = [];
  let isStarted = false;
  let isFinishing = false;
  let isDone = false;
  let lastError: ScribeError | undefined;
  let speechThroughMs = 0;
  let sentAt = now();
  /** When the server last said something, and how much audio had gone out by then. */
  let heard = { at: now(), audioMs: 0 };
  const socket = open();

  function open(): ScribeSocket | undefined {
    const url = connectionUrl(session);
    const opened = url === undefined ? undefined : tryToConnect(deps.connect, url);
    if (!opened) {
      startWait.set(() => end({ outcome: 'down', reason: 'bad_url' }), 0);
      return undefined;
    }
    startWait.set(() => end({ outcome: 'retry', reason: 'no_session_started' }), START_WAIT_MS);
    opened.on('message', (data, isBinary) => {
      const message = isDone || isBinary ? undefined : parseServerMessage(data.toString());
      if (message) batch(() => receive(message));
    });
    opened.on('close', (code) => batch(() => end(closeOf(code))));
    // The close that follows says all there is to know.
    opened.on('error', () => undefined);
    return opened;
  }

  function receive(message: ScribeMessage): void {
    heard = { at: now(), audioMs: stats.audioMs };
    // The service goes on after a bad chunk. Only one that it closes on says why it closed.
    if (lastError === 'input_error') lastError = undefined;
    switch (message.type) {
      case 'session_started':
        if (!isStarted) start(message);
        break;
      case 'speakers_merged':
        emit({ type: 'relabel', from: message.from, to: message.to });
        break;
      case 'warning':
        if (++stats.warnings === 1) emit({ type: 'notice', kind: 'warning' });
        break;
      case 'error':
        lastError = message.error;
        if (message.error !== 'input_error') break;
        stats.inputErrors++;
        emit({ type: 'notice', kind: 'input_error' });
        break;
      case 'unknown':
        if (!stats.unknown.includes(message.name)) stats.unknown.push(message.name);
        break;
      default:
        transcripts.receive(message);
    }
  }

  function start({ sessionId, sampleRate, audioFormat, vadSilenceSecs }: SessionStarted): void {
    const isOurRate = (sampleRate ?? SCRIBE_SAMPLE_RATE) === SCRIBE_SAMPLE_RATE;
    if (!isOurRate || (audioFormat ?? SCRIBE_AUDIO_FORMAT) !== SCRIBE_AUDIO_FORMAT) {
      end({ outcome: 'down', reason: 'config_mismatch' });
      return;
    }
    startWait.cancel();
    stats.sessionId = sessionId;
    if (vadSilenceSecs !== undefined) stats.vadSilenceMs = vadSilenceSecs * 1000;
    isStarted = true;
    // The owner may send, and even finish, while it hears of the start: what was held must be out by then.
    const wasFinishing = isFinishing;
    for (const frame of held.splice(0)) write(frame);
    emit(present({ type: 'ready', sessionId }));
    if (wasFinishing) commitAtLast();
  }

  function write({ ms, pcm, micActive, systemSpeech }: MixedFrame): void {
    if (isDone || socket?.readyState !== OPEN) return;
    const isFirst = context.offsetMs === undefined;
    context.offsetMs ??= ms;
    if (isFirst && displayThroughMs > ms) transcripts.replay(displayThroughMs - ms);
    const first = isFirst ? { previousText, keytermLibrary: session.keytermLibrary } : undefined;
    const commit = pauseCommits.isDue(pcm, transcripts.hasWords());
    socket.send(audioChunk(pcm, first, commit));
    sentAt = now();
    stats.audioMs += pcm.length / BYTES_PER_MS;
    if (commit) {
      pauseCommits.committedThrough(stats.audioMs);
      stats.pauseCommits++;
    }
    if (micActive || systemSpeech) speechThroughMs = stats.audioMs;
    if (!isFinishing) watch(socket);
  }

  function watch({ bufferedAmount }: ScribeSocket): void {
    if (now() - heard.at >= SILENT_SERVER_MS && stats.audioMs - heard.audioMs >= SILENT_AUDIO_MS) {
      end({ outcome: 'retry_now', reason: 'watchdog' });
    } else if (bufferedAmount > BUFFERED_AUDIO_MS * JSON_BYTES_PER_AUDIO_MS) {
      end({ outcome: 'retry_now', reason: 'buffered' });
    }
  }

  function commitAtLast(): void {
    if (isDone || socket?.readyState !== OPEN) {
      end({ outcome: 'ended', reason: 'commit_unsent' });
      return;
    }
    socket.send(commitChunk());
    finalCommit.sent();
  }

  function closeOf(code: number): ScribeClose {
    if (lastError) return { outcome: outcomeOf(lastError), reason: lastError, error: lastError };
    const isIdle = code === NORMAL_CLOSE && now() - sentAt >= IDLE_CLOSE_MS;
    return isIdle ? { outcome: 'idle', reason: 'idle_close' } : { outcome: 'retry', reason: `close_${code}` };
  }

  function end(how: ScribeClose): void {
    if (isDone) return;
    letGo();
    transcripts.close();
    emit({ type: 'closed', ...how });
    context.silence();
  }

  function letGo(): void {
    isDone = true;
    held.length = 0;
    socket?.close(NORMAL_CLOSE);
  }

  return {
    send(frame) {
      if (isDone || isFinishing) return;
      if (isStarted) batch(() => write(frame));
      else held.push(frame);
    },
    finish() {
      if (isDone || isFinishing) return;
      isFinishing = true;
      if (isStarted) batch(commitAtLast);
      else if (held.length === 0) batch(() => end({ outcome: 'ended', reason: 'nothing_sent' }));
    },
    close() {
      context.silence();
      if (!isDone) letGo();
    },
    started: () => isStarted,
    stats: () => structuredClone(stats),
  };
}

/** A client refuses some addresses outright, such as one with a fragment. */
function tryToConnect(connect: ScribeConnectionDeps['connect'], url: string): ScribeSocket | undefined {
  try {
    return connect(url);
  } catch {
    return undefined;
  }
}
