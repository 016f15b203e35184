/** A dictation's microphone on Windows: the capture page's audio, cut into the frames that the macOS helper sends. */
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { Now, Schedule, Scheduled } from '../../base/schedule.ts';
import { within } from '../../base/values/within.ts';
import type { CaptureError } from '../helper-events.ts';
import type { DictationMessage } from './dictation-messages.ts';

/** 20 ms of 16-bit samples at 16 kHz. */
export const FRAME_BYTES = 640;
export const NO_INPUT_MS = 3000;
/** From then on whoever waits for the first frame hears that the microphone is still on its way. */
const SLOW_MS = 2000;
const QUIETEST_DECIBELS = 55;

export type DictationSound = { type: 'pcm'; data: Uint8Array } | { type: 'ended' };

/** The meeting recorder, whose hidden page has the microphone. */
export interface DictationSource {
  /** A failure that the person can do something about names its `problem`. */
  dictationStart: (id: string, microphone: string | null) => Promise<unknown>;
  /** Never fails. */
  dictationStop: (id: string) => Promise<unknown>;
  onDictation: (listener: (id: string, sound: DictationSound) => void) => unknown;
}

export interface DictationCaptureDeps {
  source: DictationSource;
  emit: (message: DictationMessage) => void;
  now: Now;
  schedule: Schedule;
  noInputMs?: number;
}

interface Session {
  id: string;
  startedAt: number;
  seq: number;
  /** Less than a frame. */
  rest: Buffer;
  watchdog?: Scheduled;
  /** Ends the wait for a start that is under way. */
  stopWaiting?: () => void;
}

export function createDictationCapture(deps: DictationCaptureDeps) {
  const { source, emit, now, schedule, noInputMs = NO_INPUT_MS } = deps;
  const inTurn = oneAtATime();
  let session: Session | undefined;
  let closed = false;

  source.onDictation((id, sound) => {
    if (session?.id !== id) return;
    if (sound.type === 'ended') fail(session, 'device_lost');
    else cut(session, sound.data);
  });

  async function begin(id: string, microphone: string | null, startedAt: number): Promise<void> {
    if (session) await finish(session);
    if (closed) return;
    const begun: Session = { id, startedAt, seq: 0, rest: Buffer.alloc(0) };
    session = begun;
    try {
      await new Promise((started, failed) => {
        begun.stopWaiting = () => started(undefined);
        source.dictationStart(id, microphone).then(started, failed);
      });
    } catch (failure) {
      fail(begun, errorOf(failure));
    }
    if (session !== begun || begun.seq > 0) return;
    begun.watchdog = schedule(() => {
      fail(begun, 'no_input');
      void source.dictationStop(id);
    }, noInputMs);
  }

  function cut(from: Session, bytes: Uint8Array): void {
    let rest = Buffer.concat([from.rest, bytes]);
    for (; rest.length >= FRAME_BYTES && session === from; rest = rest.subarray(FRAME_BYTES)) {
      sendFrame(from, rest.subarray(0, FRAME_BYTES));
    }
    from.rest = rest;
  }

  function sendFrame(from: Session, frame: Buffer): void {
    const { id } = from;
    const seq = from.seq++;
    if (seq === 0) {
      from.watchdog?.cancel();
      emit({ type: 'dictationCapture', id, state: 'started', firstFrameMs: now() - from.startedAt });
    }
    emit({ type: 'dictationAudio', id, seq, data: frame.toString('base64'), level: frameLevel(frame) });
  }

  /** The last words still arrive while the recorder stops. */
  async function finish(ending: Session): Promise<void> {
    ending.watchdog?.cancel();
    await source.dictationStop(ending.id);
    if (session !== ending) return;
    session = undefined;
    if (ending.rest.length > 0) sendFrame(ending, Buffer.concat([ending.rest], FRAME_BYTES));
    emit({ type: 'dictationCapture', id: ending.id, state: 'stopped' });
  }

  function fail(failing: Session, error: CaptureError): void {
    if (session !== failing) return;
    session = undefined;
    failing.watchdog?.cancel();
    emit({ type: 'dictationCapture', id: failing.id, state: 'failed', error });
  }

  return {
    start(id: string, microphone: string | null): Promise<void> {
      const startedAt = now();
      const slow = schedule(() => emit({ type: 'dictationCapture', id, state: 'opening' }), SLOW_MS);
      return inTurn(() => begin(id, microphone, startedAt)).finally(slow.cancel);
    },
    stop(id: string): Promise<void> {
      if (session?.id === id) session.stopWaiting?.();
      return inTurn(async () => {
        if (session?.id === id) await finish(session);
      });
    },
    close(): void {
      const last = session;
      closed = true;
      session = undefined;
      last?.watchdog?.cancel();
      last?.stopWaiting?.();
      if (last) void source.dictationStop(last.id);
    },
  };
}

function errorOf(failure: unknown): CaptureError {
  if (!(failure instanceof Error && 'problem' in failure)) return 'engine_error';
  return failure.problem === 'microphoneDenied' ? 'permission_denied' : 'no_input';
}

/** How loud a frame is, from 0 for what is 55 decibels below full scale, to 1. */
export function frameLevel(frame: Uint8Array): number {
  const samples = new DataView(frame.buffer, frame.byteOffset, frame.byteLength);
  const count = Math.floor(frame.length / 2);
  let squares = 0;
  for (let index = 0; index < count; index++) squares += samples.getInt16(index * 2, true) ** 2;
  if (squares === 0) return 0;
  const decibels = 10 * Math.log10(squares / count / 32_768 ** 2);
  const level = within(0, (decibels + QUIETEST_DECIBELS) / QUIETEST_DECIBELS, 1);
  return Math.round(level * 1000) / 1000;
}
