/** In the place of NorivaAudio.exe: what the computer plays is the other side of the room's call. */
import { createInterface } from 'node:readline';
import { toPcm16 } from '../../speech/pcm.ts';
import { roomSound } from '../../speech/room-sound.ts';
import { socketToComputer } from '../computer-link.ts';

const SAMPLE_RATE = 48_000;
const FRAME_SAMPLES = 4_800;
/**
 * The real program and the page that plays its frames both go by the sound card. Here each has a clock of its own, and
 * a busy machine holds up either. What then comes at once is more than the page's queue takes, and costs letters. So a
 * frame of 100 ms goes at half its pace and never hurries after a delay: the ear doesn't mind the silence in between.
 */
const FRAME_EVERY_MS = 200;

const tell = (message: object) => console.log(JSON.stringify(message));
let stopCapture = () => {};

createInterface({ input: process.stdin })
  .on('line', (line) => {
    const { type, mode } = JSON.parse(line);
    stopCapture();
    if (type !== 'start') return;
    stopCapture = capture();
    tell({ type: 'started', api: mode === 'app' ? 'process' : 'endpoint' });
  })
  .on('close', () => process.exit());

/** Gives what stops it. */
function capture(): () => void {
  const socket = socketToComputer('sound/call');
  const sound = socket && roomSound(socket, SAMPLE_RATE);
  const playing = setInterval(() => {
    const samples = sound?.take(FRAME_SAMPLES) ?? new Float32Array(FRAME_SAMPLES);
    tell({ type: 'pcm', data: Buffer.from(toPcm16(samples)).toString('base64') });
  }, FRAME_EVERY_MS);
  return () => {
    clearInterval(playing);
    socket?.close();
  };
}
