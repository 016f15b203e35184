/**
 * Turns the stand-in voice back into words with their times. It forgives what sound goes through on its way, and
 * nothing else: a lost, doubled or swapped frame, a wrong rate or byte order gives other words. Of a real voice it
 * says that it heard one.
 */
import { HIGH_HALF_TONES, LETTER_SECONDS, LOW_HALF_TONES, SPACE, SPEAKER_TONES } from './tones.ts';

export interface HeardWord {
  text: string;
  /** In seconds from the first sample that the ear heard. */
  start: number;
  end: number;
  speaker: number;
}

export interface Ear {
  hear: (samples: Float32Array) => void;
  /** The words that are whole so far, oldest first. */
  words: () => HeardWord[];
  /** The sound is over: all its words, also one that was cut off. */
  finish: () => HeardWord[];
}

export const NOT_UNDERSTOOD = '[speech that this stand-in cannot understand]';

const WINDOW_SECONDS = 0.02;
const HOP_SECONDS = 0.01;
const SILENT_POWER = 1e-5;
/** The share of a window's power that the three tones have in a letter. */
const PURE = 0.6;
/** A letter that sounds for longer was heard twice. */
const LONGEST_LETTER_WINDOWS = 7;
/** So many windows in a row that are loud and no letter are a voice of another kind. */
const FOREIGN_WINDOWS = 15;

interface Letter {
  byte: number;
  /** The speaker, and whether the letter is an even or an odd one. */
  beat: number;
}

export function createEar(sampleRate: number): Ear {
  const windowSamples = Math.round(WINDOW_SECONDS * sampleRate);
  const hopSamples = Math.round(HOP_SECONDS * sampleRate);
  const words: HeardWord[] = [];
  let waiting = new Float32Array(0);
  let passed = 0;
  let seen: Letter | undefined;
  let taken: Letter | undefined;
  let word: (Omit<HeardWord, 'text'> & { bytes: number[] }) | undefined;
  let held = 0;
  let foreign = 0;

  function hear(samples: Float32Array): void {
    const sound = new Float32Array(waiting.length + samples.length);
    sound.set(waiting);
    sound.set(samples, waiting.length);
    let from = 0;
    for (; from + windowSamples <= sound.length; from += hopSamples) {
      judge(sound.subarray(from, from + windowSamples), (passed + from) / sampleRate);
    }
    passed += from;
    waiting = sound.slice(from);
  }

  /** A letter counts once two windows in a row agree on it. */
  function judge(window: Float32Array, at: number): void {
    const power = powerOf(window);
    const letter = power < SILENT_POWER ? undefined : letterIn(window, power, sampleRate);
    if (letter && isSame(letter, taken)) held++;
    if (letter && isSame(letter, seen) && (!isSame(letter, taken) || held > LONGEST_LETTER_WINDOWS)) {
      take(letter, Math.max(0, at - HOP_SECONDS));
    }
    seen = letter;
    foreign = letter || power < SILENT_POWER ? 0 : foreign + 1;
    if (foreign >= FOREIGN_WINDOWS) hearForeign(at);
  }

  function take(letter: Letter, at: number): void {
    taken = letter;
    held = 2;
    const speaker = letter.beat >> 1;
    if (letter.byte === SPACE || word?.speaker !== speaker) endWord();
    if (letter.byte === SPACE) return;
    word ??= { bytes: [], start: at, end: at, speaker };
    word.bytes.push(letter.byte);
    word.end = at + LETTER_SECONDS;
  }

  function endWord(): void {
    if (!word) return;
    const { bytes, ...when } = word;
    words.push({ text: new TextDecoder().decode(Uint8Array.from(bytes)), ...when });
    word = undefined;
  }

  function hearForeign(at: number): void {
    endWord();
    const last = words.at(-1);
    if (last?.text === NOT_UNDERSTOOD) last.end = at;
    else words.push({ text: NOT_UNDERSTOOD, start: at - foreign * HOP_SECONDS, end: at, speaker: 0 });
  }

  return {
    hear,
    words: () => [...words],
    finish() {
      endWord();
      return [...words];
    },
  };
}

export function hearAll(samples: Float32Array, sampleRate: number): HeardWord[] {
  const ear = createEar(sampleRate);
  ear.hear(samples);
  return ear.finish();
}

export function sentenceOf(words: HeardWord[]): string {
  return words.map(({ text }) => text).join(' ');
}

function isSame(letter: Letter, other: Letter | undefined): boolean {
  return letter.byte === other?.byte && letter.beat === other.beat;
}

function letterIn(window: Float32Array, power: number, sampleRate: number): Letter | undefined {
  const beat = strongest(SPEAKER_TONES, window, sampleRate);
  const high = strongest(HIGH_HALF_TONES, window, sampleRate);
  const low = strongest(LOW_HALF_TONES, window, sampleRate);
  const powers = [beat.power, high.power, low.power];
  const isChord = beat.power + high.power + low.power > PURE * power && Math.min(...powers) > power / 20;
  return isChord ? { byte: high.place * 16 + low.place, beat: beat.place } : undefined;
}

function strongest(tones: number[], window: Float32Array, sampleRate: number) {
  const powers = tones.map((hertz) => powerAt(hertz / sampleRate, window));
  const power = Math.max(...powers);
  return { power, place: powers.indexOf(power) };
}

/** Goertzel's filter: the power of one tone, given in cycles for each sample. */
function powerAt(cycles: number, window: Float32Array): number {
  const pull = 2 * Math.cos(2 * Math.PI * cycles);
  let last = 0;
  let before = 0;
  for (let place = 0; place < window.length; place++) {
    const next = (window[place] ?? 0) + pull * last - before;
    before = last;
    last = next;
  }
  return (2 * (last * last + before * before - pull * last * before)) / window.length ** 2;
}

function powerOf(window: Float32Array): number {
  let sum = 0;
  for (let place = 0; place < window.length; place++) sum += (window[place] ?? 0) ** 2;
  return sum / window.length;
}
