/** Sound on its way between the page's graph, which has floats at 48 kHz, and the core, which has 16-bit samples. */
import { within } from '../../main/base/values/within.ts';

export const TARGET_RATE = 16_000;

/** Each sample is the mean of those that it stands for. What is left over of a block is dropped. */
export function downsampleTo16k(input: Float32Array, rate: number): Float32Array {
  const ratio = rate / TARGET_RATE;
  const output = new Float32Array(Math.floor(input.length / ratio));
  for (let place = 0; place < output.length; place += 1) {
    const from = Math.floor(place * ratio);
    const to = Math.min(input.length, Math.floor((place + 1) * ratio));
    let sum = 0;
    for (let at = from; at < to; at += 1) sum += input[at] ?? 0;
    output[place] = to > from ? sum / (to - from) : 0;
  }
  return output;
}

export function toPcm16(samples: Float32Array): Int16Array {
  return Int16Array.from(samples, (sample) => {
    const clamped = within(-1, sample, 1);
    return clamped * (clamped < 0 ? 32_768 : 32_767);
  });
}

export function peakOf(samples: Float32Array): number {
  let peak = 0;
  for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
  return peak;
}

export interface MonoFramer {
  /** `end` is the time of the last of these samples, in seconds. */
  push: (samples: Float32Array, end: number) => void;
}

/** Cuts blocks of any length into frames of one, each with the time of its end. */
export function createMonoFramer(
  size: number,
  onFrame: (frame: Int16Array, end: number) => void,
): MonoFramer {
  const frame = new Int16Array(size);
  let filled = 0;
  return {
    push(samples, end) {
      toPcm16(samples).forEach((sample, place) => {
        frame[filled++] = sample;
        if (filled < size) return;
        filled = 0;
        onFrame(frame.slice(), end - (samples.length - place - 1) / TARGET_RATE);
      });
    },
  };
}

export interface PcmQueue {
  push: (frame: Int16Array) => void;
  /** Fills a block with the oldest samples, and with silence past them. */
  pull: (block: Float32Array) => void;
  clear: () => void;
}

/** Sound that comes faster than it is played loses its oldest part, so that it never lags further behind. */
export function createPcmQueue(maxSamples: number): PcmQueue {
  let frames: Int16Array[] = [];
  let queued = 0;

  function take(count: number): Int16Array {
    const [first = new Int16Array()] = frames;
    if (count < first.length) frames[0] = first.subarray(count);
    else frames.shift();
    const taken = first.subarray(0, count);
    queued -= taken.length;
    return taken;
  }

  return {
    push(frame) {
      frames.push(frame);
      queued += frame.length;
      while (queued > maxSamples) take(queued - maxSamples);
    },
    pull(block) {
      let filled = 0;
      while (filled < block.length && queued > 0) {
        for (const sample of take(block.length - filled)) block[filled++] = sample / 32_768;
      }
      block.fill(0, filled);
    },
    clear() {
      frames = [];
      queued = 0;
    },
  };
}
