/**
 * A dictation while it listens: its begin, its frames, its limits and the ways in which it ends. The helper's last
 * frames come after the stop, so the audio is committed only when the capture has ended.
 *
 * The helper may answer a command before `send` returns. So everything is put in order first, and sent last.
 */
import { steadyClock } from '../../base/schedule.ts';
import { type DictationNotice, type DictationTrigger, MAX_DICTATION_MS } from '../dictation-state.ts';
import type { CaptureError, DictationEventOf } from '../helper-events.ts';
import type { ControllerDeps } from './controller-deps.ts';
import type { Delivery } from './delivery.ts';
import { type DictationItem, newItem, type RingCapture, savedBytes } from './dictation-item.ts';
import type { Flight } from './flight.ts';
import type { Keeping } from './keeping.ts';
import type { Transcription } from './transcription.ts';

/** A shorter hold is a key that was used for something else: nothing of it leaves the computer. */
export const HOLD_OPEN_MS = 250;
export const NO_AUDIO_MS = 5_000;
/** By then a microphone that is being opened has long been given up by whoever opens it. */
const OPENING_MS = 30_000;
const TICK_MS = 500;
const SILENCE_LEVEL = 0.1;
const SILENCE_STOP_MS = 30_000;
const STOP_WAIT_MS = 2_000;
/** A ring hands over what it has buffered at the pace of its radio. */
const RING_FINAL_MS = 120_000;

const CAPTURE_NOTICE: Partial<Record<CaptureError, DictationNotice>> = {
  permission_denied: 'micPermission',
  no_input: 'noAudio',
};

export type Capture = ReturnType<typeof createCapture>;

export function createCapture(
  deps: ControllerDeps,
  flight: Flight,
  keeping: Keeping,
  transcription: Transcription,
  delivery: Delivery,
  replayUndo: (item: DictationItem) => void,
) {
  const { send, schedule } = deps;

  function begin(trigger: DictationTrigger, ring?: RingCapture): void {
    const { cleanup, microphone } = deps.prefs();
    const id = deps.uuid();
    const source = ring ? 'ring' : 'mic';
    const now = steadyClock(deps.now, deps.elapsed);
    const item = newItem({ id, source, trigger, ring, cleanup, now, deliverTo: 'focus' });
    if (!keeping.openAudio(item)) {
      if (ring) sendStop(item);
      flight.showNotice('failed');
      return;
    }
    transcription.makeRelay(item);
    flight.items.set(id, item);
    flight.listening = item;
    send({ type: 'dictationActive', active: true });
    const started = ring
      ? send({ type: 'ring', action: 'accept', captureId: ring.captureId, id })
      : send({ type: 'dictationStart', id, deviceUID: microphone });
    if (!started) delivery.drop(item, 'failed');
    if (flight.listening !== item) return;

    item.timers.tick = schedule(() => tick(item), TICK_MS);
    if (trigger === 'hold') item.timers.hold = schedule(() => transcription.openRelay(item), HOLD_OPEN_MS);
    else transcription.openRelay(item);
    flight.publish();
  }

  function tick(item: DictationItem): void {
    const elapsedMs = item.now() - item.startedAt;
    const isForgotten = item.trigger !== 'hold' && item.now() - item.lastLoudAt >= SILENCE_STOP_MS;
    if (elapsedMs >= NO_AUDIO_MS && item.ring && !item.heardSpeech) abandon(item);
    else if (elapsedMs >= (item.isOpening ? OPENING_MS : NO_AUDIO_MS) && item.frames === 0)
      abandon(item, 'noAudio');
    else if (elapsedMs >= MAX_DICTATION_MS || isForgotten) stopItem(item);
    else {
      item.timers.tick = schedule(() => tick(item), TICK_MS);
      flight.publish();
    }
  }

  function onFrame({ id, data, level }: DictationEventOf<'dictationAudio'>): void {
    const item = flight.items.get(id);
    if (!item?.writer || item.discard) return;
    item.frames += 1;
    item.audioBytes += data.length;
    item.firstFrameAt ??= item.now();
    item.level = level;
    if (level >= SILENCE_LEVEL) {
      item.lastLoudAt = item.now();
      item.heardSpeech = true;
    }
    keeping.append(item, data);
    item.relay?.send(data);
    if (item === flight.listening) flight.publish();
  }

  function onCapture({ id, state, firstFrameMs, error }: DictationEventOf<'dictationCapture'>): void {
    const item = flight.items.get(id);
    if (!item || item.captureOver) return;
    if (state === 'opening') item.isOpening = true;
    else if (state === 'started') {
      item.helperFirstFrameMs = firstFrameMs;
      // Nobody was silent before.
      if (item.isOpening) item.lastLoudAt = item.now();
    } else if (state === 'failed') captureLost(item, error && CAPTURE_NOTICE[error]);
    else captureEnded(item);
  }

  /** The microphone or the helper is gone. What was heard until then is delivered; else the notice says why not. */
  function captureLost(item: DictationItem, notice?: DictationNotice): void {
    if (item.ring) {
      failRing(item);
      return;
    }
    item.captureOver = true;
    if (item.discard) delivery.drop(item);
    else if (item.frames === 0) abandon(item, notice ?? 'failed');
    else {
      stopItem(item);
      captureEnded(item);
    }
  }

  /** `physical` where the ring ended its capture itself. */
  function stopItem(item: DictationItem, { physical = false } = {}): void {
    if (item !== flight.listening) return;
    item.phase = 'finishing';
    item.stoppedAt = item.now();
    flight.queue.push(item);
    endCapture(item, { physical });
    if (flight.has(item)) delivery.askFocus(item);
    flight.publish();
  }

  /** Ends the listening. A capture that never reports its end is not waited for for ever. */
  function endCapture(item: DictationItem, { physical = false } = {}): void {
    if (item !== flight.listening) return;
    flight.listening = undefined;
    item.timers.hold?.cancel();
    item.timers.tick?.cancel();
    item.timers.stop = item.ring
      ? schedule(() => failRing(item), RING_FINAL_MS)
      : schedule(() => captureEnded(item), STOP_WAIT_MS);
    send({ type: 'dictationActive', active: false });
    if (!physical) sendStop(item);
  }

  function sendStop({ id, ring, captureOver }: DictationItem): void {
    if (captureOver) return;
    send(ring ? { type: 'ring', action: 'stop', captureId: ring.captureId } : { type: 'dictationStop', id });
  }

  function captureEnded(item: DictationItem): void {
    if (!item.verified || item.committed || !flight.has(item)) return;
    item.captureOver = true;
    item.timers.stop?.cancel();
    keeping.closeAudio(item);
    if (item.discard) delivery.drop(item);
    // All that was said went by while the microphone was being opened, and the person has to hear that.
    else if (item.phase === 'finishing' && item.isOpening && item.frames === 0) abandon(item, 'noAudio');
    else if (item.phase === 'finishing') transcription.commit(item);
    else if (item.undoPending) replayUndo(item);
  }

  /** Ends a dictation without a trace. It is forgotten as soon as its capture has ended. */
  function abandon(item: DictationItem, notice?: DictationNotice): void {
    item.discard = true;
    item.relay?.cancel();
    endCapture(item);
    if (item.captureOver) delivery.drop(item, notice);
    else if (notice) flight.showNotice(notice);
    else flight.publish();
  }

  /** Stops all of it at once, for a dictation whose remaining frames nobody wants. */
  function cutOff(item: DictationItem): void {
    const { captureOver } = item;
    item.captureOver = true;
    item.result = undefined;
    item.relay?.cancel();
    keeping.closeAudio(item);
    endCapture(item);
    sendStop({ ...item, captureOver });
  }

  /** Half of what was said into a ring could mean the opposite of the whole: it is kept to look at, never pasted. */
  function failRing(item: DictationItem, { silent = false } = {}): void {
    if (!flight.has(item)) return;
    cutOff(item);
    if (flight.undo?.item === item) {
      flight.undo.timer.cancel();
      flight.undo = undefined;
    }
    const isLost = item.unsaved.length > 0 && savedBytes(item) === 0;
    if (item.discard) delivery.drop(item);
    else if (isLost) delivery.drop(item, silent ? undefined : 'failed');
    else delivery.complete(item, { status: 'incomplete', text: '' }, silent ? undefined : 'ringInterrupted');
  }

  return {
    begin,
    onFrame,
    onCapture,
    captureLost,
    stopItem,
    endCapture,
    captureEnded,
    abandon,
    cutOff,
    failRing,
  };
}
