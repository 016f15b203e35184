/**
 * The service commits speech only at a pause, which may be many seconds away. So that whole sentences needn't stay
 * grey until then, one on which two partial transcripts agree is settled early and shown as a line of its own.
 * Times are the service's: seconds from the connection's first sample.
 */
import { present } from '../../base/values/stored-values.ts';
import { isTimed, runTogether, type ScribeWord } from '../scribe/server-messages.ts';
import { endsSentence } from './turn-splitting.ts';

/** A sentence that nothing follows yet must stand still this long: its full stop may turn into a comma. */
const STILL_MS = 300;
/** Speech heard further than this past a sentence means that it goes on. */
const SPEECH_MARGIN_SECONDS = 0.15;

const CLOSING_MARK = /["'”’）》」』]/;
const CUT_OFF = /[-–—]$/;
const END_MARKS = /[\s.,!?;:…\-–—。，、？！；：．؟،؛।॥]/;

/** How far the partial text is settled. */
export interface FrozenPrefix {
  readonly through: number;
  /** Empty where an earlier connection showed the audio up to here. */
  readonly prefix: string;
  readonly tail: string;
}

export interface AgreedSentence {
  text: string;
  start: number;
  end: number;
  speaker?: string;
}

export interface PreviewUpdate {
  /** What stays grey. */
  tail: string;
  sentences: AgreedSentence[];
  /** When the same partial is worth another look. */
  waitMs?: number;
}

export interface SentencePreview {
  frozen: () => FrozenPrefix | undefined;
  reset: (replayedThrough?: number) => void;
  update: (
    text: string,
    words: readonly ScribeWord[],
    now: number,
    canSettle: boolean,
    speechThrough?: number,
  ) => PreviewUpdate;
}

export function createSentencePreview(): SentencePreview {
  let frozen: FrozenPrefix | undefined;
  let previous = '';
  let since = 0;

  return {
    frozen: () => frozen,
    reset(through) {
      frozen = through === undefined ? undefined : { through, prefix: '', tail: '' };
      previous = '';
      since = 0;
    },
    update(text, words, now, canSettle, speechThrough = 0) {
      const isComplete = words.length > 0 && joined(words) === text;
      let current = frozen ? wordsAfter(words, frozen) : words;
      let tail = previous;
      if (!frozen) tail = text;
      else if (frozen.prefix && text.startsWith(frozen.prefix)) tail = after(text, frozen.prefix);
      else if (isComplete && words.some(({ start }) => start !== undefined)) tail = joined(current);

      const sentences: AgreedSentence[] = [];
      let prior = previous;
      let waitMs: number | undefined;
      while (canSettle && isComplete && current.length > 0 && joined(current) === tail) {
        const sentence = agreedSentence(current, prior);
        if (!sentence || (frozen && sentence.end <= frozen.through)) break;
        if (tail === sentence.text) {
          if (speechThrough > sentence.end + SPEECH_MARGIN_SECONDS) break;
          if (now - since < STILL_MS) {
            waitMs = STILL_MS - (now - since);
            break;
          }
        }
        sentences.push(sentence);
        prior = after(prior, sentence.text);
        tail = after(tail, sentence.text);
        frozen = { through: sentence.end, prefix: text.slice(0, text.length - tail.length).trimEnd(), tail };
        current = wordsAfter(words, frozen);
      }

      if (tail !== previous) since = now;
      previous = tail;
      frozen &&= { ...frozen, tail };
      return present({ tail, sentences, waitMs });
    },
  };
}

/**
 * The words behind what was settled: by their text while the service stands by it, and by their times once it has
 * rewritten it.
 */
export function wordsAfter(words: readonly ScribeWord[], { prefix, through }: FrozenPrefix): ScribeWord[] {
  if (!prefix || !runTogether(words).startsWith(prefix)) {
    const first = words.findIndex((word) => isTimed(word) && (word.start + word.end) / 2 > through);
    return first < 0 ? [] : words.slice(first);
  }
  let passed = 0;
  for (const [index, word] of words.entries()) {
    const settled = prefix.length - passed;
    passed += word.text.length;
    if (passed <= prefix.length) continue;
    const rest = { ...word, text: word.text.slice(settled) };
    if (settled > 0 && word.start !== undefined && word.end !== undefined) {
      rest.start = Math.min(Math.max(through, word.start), word.end);
    }
    return [rest, ...words.slice(index + 1)];
  }
  return [];
}

function agreedSentence(all: readonly ScribeWord[], previous: string): AgreedSentence | undefined {
  const first = all.find(({ type }) => type === 'word');
  if (!first) return undefined;
  const words = all.slice(all.indexOf(first));
  const text = joined(words);
  let prefix = '';
  for (const word of words) {
    prefix = (prefix + word.text).trimStart();
    if (word.type !== 'word') continue;
    if (!previous.startsWith(prefix)) return undefined;
    const body = withoutTrailing(prefix.trimEnd(), CLOSING_MARK);
    const last = body.length - 1;
    if (!endsSentence(text, last) || !endsSentence(previous, last)) continue;
    if (!/[\p{L}\p{N}]/u.test(body) || body.endsWith('..') || body.endsWith('…')) continue;
    const { start } = first;
    const { end, speaker } = word;
    if (start === undefined || end === undefined || end <= start) return undefined;
    return present({ text: prefix.trim(), start, end, speaker });
  }
  return undefined;
}

/** The grey line without what changes most: a word that was cut off, and the punctuation at its end. */
export function steadyText(text: string, words: readonly ScribeWord[]): string {
  const trimmed = text.trimEnd();
  const last = words.findLast(({ type }) => type === 'word')?.text.trim() ?? '';
  const isCutOff = CUT_OFF.test(last) && trimmed.endsWith(last);
  return withoutTrailing(isCutOff ? trimmed.slice(0, -last.length) : trimmed, END_MARKS);
}

export function takesBack(shown: string, next: string): boolean {
  return shown !== '' && next !== '' && !next.startsWith(shown);
}

function joined(words: readonly ScribeWord[]): string {
  return runTogether(words).trimStart();
}

function after(text: string, beginning: string): string {
  return text.slice(beginning.length).trimStart();
}

function withoutTrailing(text: string, character: RegExp): string {
  let end = text.length;
  while (character.test(text.charAt(end - 1))) end--;
  return text.slice(0, end);
}
