/** From the words of a stretch of speech to who said what, and when. */
import { entryOf, present } from '../../base/values/stored-values.ts';
import type { EntitySpan } from '../live-meeting.ts';
import { isTimed, meetingMs, runTogether, type ScribeWord } from '../scribe/server-messages.ts';
import { latinMarksMapped } from './latin-marks.ts';
import { type WeightMark, weights } from './turn-splitting.ts';

export interface ScribeTurn {
  /** The service's id of the voice, which holds for one connection. */
  speaker?: string;
  text: string;
  startMs: number;
  endMs: number;
  marks: WeightMark[];
  entities?: EntitySpan[];
}

/** Where a word stands in the text of its turn. */
export interface WordPiece {
  turn: number;
  start: number;
  end: number;
}

/** From a word as the service spells it to the word to show. */
export type Spellings = Readonly<Record<string, string>>;

interface Run {
  speaker?: string;
  /** By their place among all the words. */
  words: Map<number, ScribeWord>;
}

export function turnsOf(words: readonly ScribeWord[], offsetMs: number): ScribeTurn[] {
  return buildTurns(words, offsetMs).turns;
}

/** The turns, and the pieces by their word's place. A run of words without any time makes no turn. */
export function buildTurns(words: readonly ScribeWord[], offsetMs: number) {
  const turns: ScribeTurn[] = [];
  const pieces = new Map<number, WordPiece>();
  for (const run of runsOf(words)) {
    const raw = runTogether([...run.words.values()]);
    const text = raw.trim();
    const timed = [...run.words.values()].filter(isTimed);
    const [first, last] = [timed[0], timed.at(-1)];
    if (!text || !first || !last) continue;

    const lead = raw.length - raw.trimStart().length;
    const weighed = weights(raw);
    const marks: WeightMark[] = [];
    let position = 0;
    let weight = 0;
    for (const [index, word] of run.words) {
      const end = position + word.text.length;
      const start = Math.max(0, position - lead);
      pieces.set(index, { turn: turns.length, start, end: Math.min(text.length, end - lead) });
      for (; position < end; position++) weight += weighed[position] ?? 0;
      if (word.type === 'word' && word.start !== undefined) {
        marks.push({ weight, ms: meetingMs(offsetMs, word.start) });
      }
    }
    const [startMs, endMs] = [meetingMs(offsetMs, first.start), meetingMs(offsetMs, last.end)];
    turns.push(present({ speaker: run.speaker, text, startMs, endMs, marks }));
  }
  return { turns, pieces };
}

/** A word without a speaker stays with the run that it falls in. */
function runsOf(words: readonly ScribeWord[]): Run[] {
  const firstSpeaker = words.find(({ type, speaker }) => type !== 'audio_event' && speaker)?.speaker;
  const runs: Run[] = [];
  for (const [index, word] of words.entries()) {
    if (word.type === 'audio_event') continue;
    const run = runs.at(-1);
    const speaker = word.speaker ?? run?.speaker ?? firstSpeaker;
    if (run && run.speaker === speaker) run.words.set(index, word);
    else runs.push({ speaker, words: new Map([[index, word]]) });
  }
  return runs;
}

/** A word is looked up without the punctuation around it, and keeps that. */
export function spelled(word: ScribeWord, spellings: Spellings): ScribeWord {
  if (word.type !== 'word') return word;
  const text = word.text.replace(/\p{L}(?:.*\p{L})?/su, (core) => entryOf(spellings, core) ?? core);
  return text === word.text ? word : { ...word, text };
}

export function spelledText(text: string, spellings: Spellings): string {
  return text.replace(/\p{L}+/gu, (letters) => entryOf(spellings, letters) ?? letters);
}

/** The turn with ASCII marks after its Latin words, and its entities where they then stand. */
export function englishTurn(turn: ScribeTurn): ScribeTurn {
  const { text, at } = latinMarksMapped(turn.text);
  if (text === turn.text) return turn;
  const entities = turn.entities?.map(({ start, end, type }) => ({ start: at(start), end: at(end), type }));
  return present({ ...turn, text, entities });
}
