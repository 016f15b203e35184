/** Turns words into sound that the stand-in ear understands, at about the pace of a person. */
import { HIGH_HALF_TONES, LETTER_SECONDS, LOW_HALF_TONES, SPEAKER_TONES, SPEAKERS } from './tones.ts';

export interface Voice {
  sampleRate: number;
  /** Counted from 0. The ear tells three voices apart. */
  speaker?: number;
}

const TONE_LEVEL = 0.1;
const FADE_SECONDS = 0.003;

/** Every word ends with an audible space, by which the ear knows that it is whole. */
export function speak(text: string, { sampleRate, speaker = 0 }: Voice): Float32Array<ArrayBuffer> {
  const words = text.split(/\s+/).filter(Boolean);
  const letters = new TextEncoder().encode(words.map((word) => `${word} `).join(''));
  const letterSamples = Math.round(LETTER_SECONDS * sampleRate);
  const sound = new Float32Array(letters.length * letterSamples);
  letters.forEach((letter, place) => {
    const chord = [
      SPEAKER_TONES[(speaker % SPEAKERS) * 2 + (place % 2)],
      HIGH_HALF_TONES[letter >> 4],
      LOW_HALF_TONES[letter & 15],
    ];
    sound.set(soundOf(chord, letterSamples, sampleRate), place * letterSamples);
  });
  return sound;
}

function soundOf(chord: (number | undefined)[], length: number, sampleRate: number): Float32Array {
  return Float32Array.from({ length }, (_, sample) => {
    const fade = Math.min(1, Math.min(sample, length - sample) / (FADE_SECONDS * sampleRate));
    const angle = (2 * Math.PI * sample) / sampleRate;
    return fade * TONE_LEVEL * chord.reduce<number>((sum, hertz = 0) => sum + Math.sin(angle * hertz), 0);
  });
}
