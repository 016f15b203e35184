/** From the helper's clock to the meeting's timeline: milliseconds after its first audio, without its pauses. */
import type { Now } from '../../base/schedule.ts';
import type { LiveMeetingState } from '../meeting/meeting-state.ts';
import { type AudioSource, createLiveMixer, FRAME_MS, type MixedFrame, SAMPLE_RATE } from './mixer.ts';

/** How far a chunk may lie behind the audio before it, or further ahead of it than the time that passed. */
const LEEWAY_SECONDS = 30;
/** So many chunks in a row are no slip: the helper's clock has changed, or ours has. */
const STRAY_LIMIT = 20;
/** No clock counts this far, and beyond it a time no longer tells samples apart. */
const LATEST_SECONDS = 1e10;

export interface AudioInDeps {
  now: Now;
  log: (line: string) => void;
  onFrame: (frame: MixedFrame) => void;
}

export interface AudioIn {
  pcm: (source: AudioSource, t: number, data: Uint8Array) => void;
  flush: () => void;
  /** The next chunk follows the last one on the timeline, however long the pause was. */
  resume: () => void;
}

export function createAudioIn(meeting: LiveMeetingState, { now, log, onFrame }: AudioInDeps): AudioIn {
  let firstT: number | undefined;
  /** Where the audio so far ends on the helper's clock, and when that was received. */
  let last: { end: number; at: number } | undefined;
  let pauseShift = 0;
  let isResumed = false;
  let originMs: number | undefined;
  let strays = 0;

  const mixer = createLiveMixer((mixed) => {
    const frame = { ...mixed, ms: mixed.ms + (originMs ?? 0) };
    meeting.activity.add(frame.ms, FRAME_MS, frame.micActive, frame.systemHeard);
    onFrame(frame);
  });

  /**
   * The mixer fills every gap with silence, and hours of it at once would stop the whole application. What lies before
   * its first chunk it drops without a word.
   */
  function isPlausible(t: number): boolean {
    if (!last) return true;
    const passed = Math.max(0, now() - last.at) / 1000;
    return t >= last.end - LEEWAY_SECONDS && t <= last.end + passed + LEEWAY_SECONDS;
  }

  /** Answers whether the chunk has a place. A clock that stays elsewhere is followed, from where the audio ended. */
  function place(t: number): boolean {
    if (!(Math.abs(t) < LATEST_SECONDS)) return false;
    if (last && !isPlausible(t)) {
      if (++strays < STRAY_LIMIT) return false;
      pauseShift += t - last.end;
      last = undefined;
    }
    strays = 0;
    return true;
  }

  function miss(what: string): void {
    if (!meeting.lost) log(`[live] ${what} missed the mix; the recording will be transcribed`);
    meeting.lost = true;
  }

  return {
    pcm(source, t, data) {
      if (!place(t)) return miss(`${source} audio with an impossible time`);
      if (isResumed && last) pauseShift += Math.max(0, t - last.end);
      isResumed = false;
      firstT ??= t;
      const end = t + Math.floor(data.length / 2) / SAMPLE_RATE;
      if (!last || end > last.end) last = { end, at: now() };
      if (meeting.ending || meeting.refused || meeting.unavailable || meeting.paused) return;

      const time = t - pauseShift;
      originMs ??= Math.round((time - firstT) * 1000);
      if (mixer.push(source, time, data)) miss(`late ${source} speech`);
    },
    flush: mixer.flush,
    resume() {
      isResumed = true;
    },
  };
}
