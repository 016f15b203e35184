/**
 * The language that the stand-in voice and ear share. Each byte of a text sounds as a chord of three tones: one for
 * each half of the byte, and one that tells who speaks and alternates from letter to letter, so that a doubled letter
 * differs from a long one. All lie below 4.5 kHz, where resampling to 16 kHz and Opus leave them alone.
 */
export const LETTER_SECONDS = 0.06;
export const SPEAKERS = 3;

const STEP_HERTZ = 100;

function tones(lowest: number, count: number): number[] {
  return Array.from({ length: count }, (_, place) => lowest + place * STEP_HERTZ);
}

/** Two for each speaker: for the even letters and for the odd ones. */
export const SPEAKER_TONES = tones(300, SPEAKERS * 2);
export const HIGH_HALF_TONES = tones(1000, 16);
export const LOW_HALF_TONES = tones(2700, 16);

export const SPACE = 0x20;
