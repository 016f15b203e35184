/** In the place of NorivaAudio.exe: what the computer plays is the other side of the room's call. */
import { createInterface } from 'node:readline';
import { toPcm16 } from '../../speech/pcm.ts';
import { listenTo } from '../room.ts';

const FRAMES = { sampleRate: 48_000, frameSamples: 4_800 };

const tell = (message: object) => console.log(JSON.stringify(message));
let capture: { stop: () => void } | undefined;
let silentFrames = 0;

createInterface({ input: process.stdin })
  .on('line', (line) => {
    const { type, mode } = JSON.parse(line);
    capture?.stop();
    if (type !== 'start') return;
    capture = listenTo('call', FRAMES, handOver);
    tell({ type: 'started', api: mode === 'app' ? 'process' : 'endpoint' });
  })
  .on('close', () => process.exit());

/**
 * The real program and the page that plays its frames both go by the sound card. Here the page's clock falls behind on
 * a busy machine, until its queue is full and drops letters. With half of the silence left out, the queue runs empty
 * between sentences.
 */
function handOver(samples: Float32Array<ArrayBuffer>): void {
  const isSilent = samples.every((sample) => sample === 0);
  if (isSilent && ++silentFrames % 2 === 0) return;
  tell({ type: 'pcm', data: Buffer.from(toPcm16(samples)).toString('base64') });
}
