/**
 * The two things that the page does on the audio thread. A callback on the page's own thread would be simpler, but
 * whenever that thread is late its block is overwritten or played twice, and its time is that of the call instead of
 * the sound: a busy computer lost words. From here a block waits in a queue, however late it is fetched.
 */
import { createPcmQueue, type PcmQueue } from './pcm.ts';

/** The scope of a worklet, which the types of a document don't know. */
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new (options: never) => object): void;
declare const currentFrame: number;
declare const sampleRate: number;

/** How many samples the graph works on at a time. */
const QUANTUM = 128;

/** A block of each input, and the time of their end on the graph's clock. */
export interface TappedBlocks {
  blocks: Float32Array[];
  end: number;
}

/** A frame to play after the others, or the word to drop them all. */
export type PlayerMessage = Int16Array | 'clear';

class Tap extends AudioWorkletProcessor {
  private readonly blocks: Float32Array[];
  private filled = 0;
  private frame: number | undefined;

  constructor(options: { numberOfInputs: number; processorOptions: { blockSamples: number } }) {
    super();
    const { blockSamples } = options.processorOptions;
    this.blocks = Array.from({ length: options.numberOfInputs }, () => new Float32Array(blockSamples));
  }

  process(inputs: Float32Array[][]): boolean {
    const { blocks } = this;
    blocks.forEach((block, input) => {
      // An input that nothing plays into has no channel.
      const samples = inputs[input]?.[0];
      if (samples) block.set(samples, this.filled);
      else block.fill(0, this.filled, this.filled + QUANTUM);
    });
    this.filled += QUANTUM;
    this.frame = (this.frame ?? currentFrame) + QUANTUM;
    if (this.filled === blocks[0]?.length) {
      this.filled = 0;
      this.port.postMessage({ blocks, end: this.frame / sampleRate } satisfies TappedBlocks);
    }
    return true;
  }
}

class Player extends AudioWorkletProcessor {
  private readonly queue: PcmQueue;

  constructor(options: { processorOptions: { maxSamples: number } }) {
    super();
    this.queue = createPcmQueue(options.processorOptions.maxSamples);
    this.port.onmessage = ({ data }: MessageEvent<PlayerMessage>) =>
      data === 'clear' ? this.queue.clear() : this.queue.push(data);
  }

  process(_inputs: Float32Array[][], outputs: Float32Array[][]): boolean {
    const block = outputs[0]?.[0];
    if (block) this.queue.pull(block);
    return true;
  }
}

registerProcessor('tap', Tap);
registerProcessor('player', Player);
