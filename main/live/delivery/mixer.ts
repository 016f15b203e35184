/**
 * The microphone and the call arrive as two streams, each at its own pace. The mixer lays them on one timeline and
 * hands out their sum in frames of 100 ms, without gaps, once the slower one has had its time to arrive.
 */
import { within } from '../../base/values/within.ts';

export const SAMPLE_RATE = 16_000;
export const FRAME_MS = 100;

const FRAME_SAMPLES = (SAMPLE_RATE * FRAME_MS) / 1000;
const LAG_SAMPLES = 4800;
const SPEECH_PEAK = 0.0056;
const SOUND_PEAK = 0.0001;
/** A microphone quieter than this part of the call only hears the loudspeaker. */
const ECHO_RATIO = 0.5;
/** One for all empty frames: a night's sleep is a gap of 300,000 of them. */
const SILENCE = Buffer.alloc(FRAME_SAMPLES * 2);

export type AudioSource = 'mic' | 'system';

export interface MixedFrame {
  ms: number;
  pcm: Uint8Array;
  /** The person spoke, and it wasn't the call's echo. */
  micActive: boolean;
  systemHeard: boolean;
  systemSpeech: boolean;
}

export interface LiveMixer {
  /** Takes 16-bit samples from the time `t` on (seconds), and answers whether speech came too late for its frame. */
  push: (source: AudioSource, t: number, pcm: Uint8Array) => boolean;
  /** Hands out all that was received, without waiting for the other stream. */
  flush: () => void;
}

type Block = Record<AudioSource, Float32Array>;

export function createLiveMixer(onFrame: (frame: MixedFrame) => void): LiveMixer {
  const blocks = new Map<number, Block>();
  let origin: number | undefined;
  let released = 0;
  let newest = 0;
  let flushedThrough = 0;

  function blockOf(frame: number): Block {
    let block = blocks.get(frame);
    if (!block) {
      block = { mic: new Float32Array(FRAME_SAMPLES), system: new Float32Array(FRAME_SAMPLES) };
      blocks.set(frame, block);
    }
    return block;
  }

  function releaseBelow(end: number): void {
    while (released < end) {
      const frame = released++;
      const block = blocks.get(frame);
      blocks.delete(frame);
      onFrame(mix(frame * FRAME_MS, block));
    }
  }

  return {
    push(source, t, pcm) {
      origin ??= t;
      const first = Math.round((t - origin) * SAMPLE_RATE);
      const count = Math.floor(pcm.length / 2);
      const samples = new DataView(pcm.buffer, pcm.byteOffset, pcm.byteLength);
      let isLate = false;
      for (let at = Math.max(first, 0); at < first + count; at++) {
        const sample = samples.getInt16((at - first) * 2, true) / 32_768;
        const frame = Math.floor(at / FRAME_SAMPLES);
        if (frame >= released) blockOf(frame)[source][at % FRAME_SAMPLES] = sample;
        else if (frame >= flushedThrough && Math.abs(sample) > SPEECH_PEAK) isLate = true;
      }
      newest = Math.max(newest, first + count);
      releaseBelow(Math.floor((newest - LAG_SAMPLES) / FRAME_SAMPLES));
      return isLate;
    },
    flush() {
      flushedThrough = Math.ceil(newest / FRAME_SAMPLES);
      releaseBelow(flushedThrough);
    },
  };
}

/** Speech, which live text owes the meeting. */
export function isHeard({ micActive, systemSpeech }: MixedFrame): boolean {
  return micActive || systemSpeech;
}

export function endOf({ ms }: MixedFrame): number {
  return ms + FRAME_MS;
}

function mix(ms: number, block: Block | undefined): MixedFrame {
  if (!block) return { ms, pcm: SILENCE, micActive: false, systemHeard: false, systemSpeech: false };
  const pcm = Buffer.alloc(FRAME_SAMPLES * 2);
  for (let at = 0; at < FRAME_SAMPLES; at++) {
    const sum = (block.mic[at] ?? 0) + (block.system[at] ?? 0);
    pcm.writeInt16LE(Math.round(within(-1, sum, 1) * 32_767), at * 2);
  }
  const [mic, system] = [levelOf(block.mic), levelOf(block.system)];
  return {
    ms,
    pcm,
    micActive: mic.peak > SPEECH_PEAK && mic.rms >= ECHO_RATIO * system.rms,
    systemHeard: system.peak > SOUND_PEAK,
    systemSpeech: system.peak > SPEECH_PEAK,
  };
}

function levelOf(samples: Float32Array): { peak: number; rms: number } {
  let peak = 0;
  let squares = 0;
  for (const sample of samples) {
    peak = Math.max(peak, Math.abs(sample));
    squares += sample * sample;
  }
  return { peak, rms: Math.sqrt(squares / samples.length) };
}
