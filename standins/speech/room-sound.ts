/**
 * A tap on the sound of the room around the computer, for a program or a page. The room sends the words that are
 * said; the tap speaks them as fast as its owner takes sound, and tells the room when a sentence is through.
 */
import { speak } from './voice.ts';

/** What the microphone hears, or what the computer plays of the other side of a call. */
export type SoundSource = 'microphone' | 'call';

export interface Utterance {
  text: string;
  speaker: number;
}

/** To `ws://<the computer>/sound/<source>`: a page's own socket, or that of a program. */
export interface RoomSocket {
  addEventListener: (event: 'message', listener: (event: { data: unknown }) => void) => void;
  send: (message: string) => void;
}

export interface RoomSound {
  /** The next so many samples: silence while nobody speaks. */
  take: (count: number) => Float32Array<ArrayBuffer>;
}

/** A person takes a breath after a sentence. By its end the last word has left every buffer on its way. */
const BREATH_SECONDS = 0.4;

export function roomSound(socket: RoomSocket, sampleRate: number): RoomSound {
  const sentences: Float32Array[] = [];

  socket.addEventListener('message', ({ data }) => {
    const { text, speaker }: Utterance = JSON.parse(String(data));
    const spoken = speak(text, { sampleRate, speaker });
    const withBreath = new Float32Array(spoken.length + Math.round(BREATH_SECONDS * sampleRate));
    withBreath.set(spoken);
    sentences.push(withBreath);
  });

  return {
    take(count) {
      const samples = new Float32Array(count);
      let filled = 0;
      for (let rest = sentences[0]; rest && filled < count; rest = sentences[0]) {
        const piece = rest.subarray(0, count - filled);
        samples.set(piece, filled);
        filled += piece.length;
        sentences[0] = rest.subarray(piece.length);
        if (piece.length < rest.length) break;
        sentences.shift();
        socket.send('said');
      }
      return samples;
    },
  };
}
