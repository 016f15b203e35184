/** The audio that waits for a connection: a minute of what was never sent, behind a minute that went unanswered. */
import { FRAME_MS, isHeard, type MixedFrame } from './mixer.ts';

const BACKLOG_MAX_MS = 60_000;
export const TAIL_MAX_MS = 60_000;

export interface FrameQueue {
  length: () => number;
  holdsSpeech: () => boolean;
  push: (frame: MixedFrame) => void;
  /** Puts frames that a closed connection didn't answer before all others. */
  putBack: (frames: readonly MixedFrame[]) => void;
  take: () => MixedFrame | undefined;
  /** Drops everything, and tells of the speech in it. */
  lose: () => void;
  /** Drops everything, for a meeting whose live text is given up anyway. */
  clear: () => void;
}

export function createFrameQueue(onSpeechLost: () => void): FrameQueue {
  let frames: MixedFrame[] = [];
  let tailFrames = 0;

  function take(): MixedFrame | undefined {
    if (tailFrames > 0) tailFrames--;
    return frames.shift();
  }

  function trim(): void {
    while ((frames.length - tailFrames) * FRAME_MS > BACKLOG_MAX_MS || tailFrames * FRAME_MS > TAIL_MAX_MS) {
      const oldest = take();
      if (oldest && isHeard(oldest)) onSpeechLost();
    }
  }

  function clear(): void {
    frames = [];
    tailFrames = 0;
  }

  return {
    length: () => frames.length,
    holdsSpeech: () => frames.some(isHeard),
    push(frame) {
      frames.push(frame);
      trim();
    },
    putBack(unanswered) {
      frames = [...unanswered, ...frames];
      tailFrames += unanswered.length;
      trim();
    },
    take,
    lose() {
      if (frames.some(isHeard)) onSpeechLost();
      clear();
    },
    clear,
  };
}
