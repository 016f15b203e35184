/** A cancelled dictation keeps its audio for a moment, in case the Escape was meant for something else. */
import { UNDO_MS } from '../dictation-state.ts';
import type { Capture } from './capture.ts';
import type { ControllerDeps } from './controller-deps.ts';
import { type DictationItem, savedBytes } from './dictation-item.ts';
import type { Flight } from './flight.ts';
import { CANCELLED, entryOf, type Keeping } from './keeping.ts';
import type { Transcription } from './transcription.ts';

export type UndoWindow = ReturnType<typeof createUndoWindow>;

export function createUndoWindow(
  { now, schedule }: ControllerDeps,
  flight: Flight,
  keeping: Keeping,
  transcription: Transcription,
  capture: Capture,
) {
  function cancelItem(item: DictationItem): void {
    if (!item.relayOpen) {
      capture.abandon(item);
      return;
    }
    item.relay?.cancel();
    endUndo();
    flight.undo = { item, until: now() + UNDO_MS, timer: schedule(endUndo, UNDO_MS) };
    capture.endCapture(item);
    flight.publish();
  }

  function take(): DictationItem | undefined {
    const { undo } = flight;
    undo?.timer.cancel();
    flight.undo = undefined;
    return undo?.item;
  }

  function endUndo(): void {
    const item = take();
    if (!item) return;
    item.discard = true;
    keeping.record(item, CANCELLED);
    if (item.captureOver) flight.forget(item);
    flight.publish();
  }

  /** Takes the dictation out of the window, and gives its replay: the bar hands the focus back in between. */
  function claimUndo(): (() => void) | undefined {
    const item = take();
    if (!item) return undefined;
    item.claimed = true;
    flight.publish();
    return () => replayUndo(item);
  }

  function replayUndo(item: DictationItem): void {
    if (!flight.has(item)) return;
    // The last words are still on their way, or a ring has yet to vouch for them: the capture's end calls this again.
    item.undoPending = !item.captureOver;
    if (item.undoPending) return;
    flight.forget(item);
    if (transcription.replay(entryOf(item, CANCELLED), 'focus', item)) return;
    // What lies on the disk and can't be read now is left to be tried again.
    if (savedBytes(item) > 0) keeping.record(item, { status: 'failed', text: '' });
    else keeping.removeAudio(item);
  }

  return { cancelItem, endUndo, claimUndo, replayUndo };
}
