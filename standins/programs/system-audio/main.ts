/** In the place of NorivaAudio.exe: what the computer plays is the other side of the room's call. */
import { createInterface } from 'node:readline';
import { toPcm16 } from '../../speech/pcm.ts';
import { listenTo } from '../room.ts';

const FRAMES = { sampleRate: 48_000, frameSamples: 4_800 };

const tell = (message: object) => console.log(JSON.stringify(message));
let capture: { stop: () => void } | undefined;

createInterface({ input: process.stdin })
  .on('line', (line) => {
    const { type, mode } = JSON.parse(line);
    capture?.stop();
    if (type !== 'start') return;
    capture = listenTo('call', FRAMES, (samples) => {
      tell({ type: 'pcm', data: Buffer.from(toPcm16(samples)).toString('base64') });
    });
    tell({ type: 'started', api: mode === 'app' ? 'process' : 'endpoint' });
  })
  .on('close', () => process.exit());
