/** What a program notices of the room around the computer: its sound, and the call that is on. */
import { roomSound, type SoundSource } from '../speech/room-sound.ts';
import { socketToComputer } from './computer-link.ts';

/** The application in which a call is held, as each of the two systems knows it. */
export interface Call {
  name: string;
  bundleId: string;
  exe: string;
}

export interface FrameFormat {
  sampleRate: number;
  frameSamples: number;
}

/** Gives the sound frame by frame as time passes. A busy machine gets them late, never fewer. */
export function listenTo(
  source: SoundSource,
  { sampleRate, frameSamples }: FrameFormat,
  onFrame: (samples: Float32Array<ArrayBuffer>) => void,
): { stop: () => void } {
  const socket = socketToComputer(`sound/${source}`);
  const sound = socket && roomSound(socket, sampleRate);
  const frameMs = (1000 * frameSamples) / sampleRate;
  let due = performance.now() + frameMs;
  let isOn = true;
  const ticking = setInterval(() => {
    for (; isOn && due <= performance.now(); due += frameMs) {
      onFrame(sound?.take(frameSamples) ?? new Float32Array(frameSamples));
    }
  }, frameMs / 2);

  return {
    stop() {
      isOn = false;
      clearInterval(ticking);
      socket?.close();
    },
  };
}

/** Tells at once how it is, and then of every change. */
export function followCall(listener: (call: Call | undefined) => void): void {
  socketToComputer('call')?.on('message', (message) => listener(JSON.parse(String(message)).call));
}
