/**
 * Frames on their way to the meeting's connection. While there is none they wait; a new one gets them faster than
 * they were spoken, but never so fast that the service's own queue overflows.
 */
import type { Schedule } from '../../base/schedule.ts';
import { isNoticeDue, type LiveMeetingState } from '../meeting/meeting-state.ts';
import { createFrameQueue, type FrameQueue, TAIL_MAX_MS } from './frame-queue.ts';
import type { Link } from './link.ts';
import { endOf, FRAME_MS, isHeard, type MixedFrame } from './mixer.ts';

export const REPLAY_BURST_MS = 10_000;
const REPLAY_RATE = 2;
/** A connection that carried this much was a good one: the next failure is a first one again. */
const RESET_AFTER_MS = 10_000;

export interface Sender {
  queue: FrameQueue;
  send: (frame: MixedFrame) => void;
  /** The connection has started. */
  replay: (link: Link) => void;
  /** The service couldn't keep up: replays go slower from now on. */
  slowDown: () => void;
  /** Asks the current connection for its last words, once everything that waits is sent. */
  finish: () => void;
}

export function createSender(meeting: LiveMeetingState, schedule: Schedule, publish: () => void): Sender {
  const queue = createFrameQueue(() => {
    meeting.lost = true;
  });
  /** A frame that is sent again is no more speech than it was. */
  const counted = new WeakSet<MixedFrame>();
  let replayRate = REPLAY_RATE;

  function deliver(link: Link, frame: MixedFrame): void {
    const { speech, pending } = link;
    speech.sentThroughMs = endOf(frame);
    if (frame.micActive) speech.micThroughMs = endOf(frame);
    if (frame.systemSpeech) speech.callThroughMs = endOf(frame);
    if (isHeard(frame)) {
      speech.heardThroughMs = endOf(frame);
      countUnheard(frame);
    }
    link.streamedMs += FRAME_MS;
    if (link.streamedMs >= RESET_AFTER_MS) meeting.failures = 0;
    const oldest = pending.push(frame) * FRAME_MS > TAIL_MAX_MS ? pending.shift() : undefined;
    if (oldest && isHeard(oldest)) link.tailTrimmedMs = endOf(oldest);
    link.connection.send(frame);
  }

  function countUnheard(frame: MixedFrame): void {
    if (meeting.paused || meeting.ending || counted.has(frame)) return;
    counted.add(frame);
    const wasDue = isNoticeDue(meeting);
    meeting.unheardMs += FRAME_MS;
    if (!wasDue && isNoticeDue(meeting)) publish();
  }

  /** Answers whether there was a frame, and the connection still the one to take it. */
  function replayOne(link: Link): boolean {
    const frame = meeting.link === link ? queue.take() : undefined;
    if (!frame) return false;
    link.replayedMs += FRAME_MS;
    link.speech.replayedThroughMs = endOf(frame);
    deliver(link, frame);
    return true;
  }

  function pace(link: Link): void {
    if (meeting.link !== link) return;
    if (queue.length() === 0) {
      if (meeting.finishWhenSent) finish();
      return;
    }
    link.pacer = schedule(() => {
      replayOne(link);
      pace(link);
    }, FRAME_MS / replayRate);
  }

  function finish(): void {
    const { link } = meeting;
    if (!link) return;
    meeting.finishWhenSent = !link.connection.started() || queue.length() > 0;
    if (meeting.finishWhenSent) return;
    link.pacer?.cancel();
    link.speech.shown = meeting.grey.hasWords();
    link.speech.unfinishedMs = link.pending.filter(isHeard).map(({ ms }) => ms);
    link.pending = [];
    meeting.link = undefined;
    meeting.closing.add(link);
    link.connection.finish();
  }

  return {
    queue,
    send(frame) {
      const { link } = meeting;
      if (link?.connection.started() && queue.length() === 0 && !meeting.finishWhenSent) deliver(link, frame);
      else queue.push(frame);
    },
    replay(link) {
      let burst = Math.round((REPLAY_BURST_MS / FRAME_MS) * (replayRate / REPLAY_RATE));
      while (burst > 0 && replayOne(link)) burst--;
      pace(link);
    },
    slowDown() {
      replayRate = 1 + (replayRate - 1) / 2;
    },
    finish,
  };
}
