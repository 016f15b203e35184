/**
 * A long turn becomes several lines: cut at a sentence's end once a piece has 30 words, at a comma once it has 60,
 * and by force at 80. Words are counted as weights, so that scripts without spaces come out at the same length.
 */
const SPLIT_AT = 30;
const WEAK_AT = 60;
const MAX = 80;
const MIN_TAIL = 8;
/** 80 characters without spaces between them fill a piece as 30 words do. */
const CJK_WEIGHT = SPLIT_AT / 80;

const CJK = /[\u2e80-\u9fff\uac00-\ud7af\uf900-\ufaff\uff00-\uffef]/;
const ALNUM = /[\p{L}\p{N}]/u;
const SENTENCE_END = /[.?!。？！…]/;
const WEAK = /[,;:，；：]/;
const CLOSERS = /["'”’)\]}」』）]/;
const SPACE = /\s/;

/** When a word began, and what the turn weighs up to that word's end. */
export interface WeightMark {
  weight: number;
  ms: number;
}

export interface TurnPiece {
  text: string;
  startMs: number;
  endMs: number;
}

export function splitTurn(
  spoken: string,
  startMs: number,
  endMs: number,
  marks: readonly WeightMark[] = [],
): TurnPiece[] {
  const text = spoken.trim();
  const ends = cuts(text);
  if (ends.length <= 1) return [{ text, startMs, endMs }];

  const weighed = weights(text);
  const total = weightOf(text) || 1;
  const duration = Math.max(endMs - startMs, 0);
  const clock = partialClock(marks, startMs, endMs);
  const pieces: TurnPiece[] = [];
  let from = 0;
  let before = 0;
  for (const end of ends.with(-1, text.length)) {
    const time = before === 0 ? startMs : (clock?.(before) ?? startMs + (duration * before) / total);
    const previous = pieces.at(-1);
    const start = Math.max(Math.round(time), previous?.startMs ?? startMs);
    if (previous) previous.endMs = start;
    pieces.push({ text: text.slice(from, end).trim(), startMs: start, endMs: Math.max(endMs, start) });
    before += sum(weighed.slice(from, end));
    from = end;
  }
  return pieces;
}

function weightOf(text: string): number {
  return sum(weights(text.trim()));
}

/** One weight for each UTF-16 unit. A word's weight sits on its first. */
export function weights(text: string): number[] {
  const weighed: number[] = [];
  let inWord = false;
  for (const character of text) {
    const isAlnum = ALNUM.test(character);
    const isCjk = CJK.test(character);
    if (isCjk) weighed.push(isAlnum ? CJK_WEIGHT : 0);
    else weighed.push(isAlnum && !inWord ? 1 : 0);
    inWord = isAlnum && !isCjk;
    if (character.length === 2) weighed.push(0);
  }
  return weighed;
}

export function endsSentence(text: string, position: number): boolean {
  const mark = text.charAt(position);
  if (!SENTENCE_END.test(mark)) return false;
  if (CJK.test(mark) || mark === '…') return true;
  let next = position + 1;
  while (CLOSERS.test(text.charAt(next))) next++;
  return next >= text.length || SPACE.test(text.charAt(next));
}

function endsWeak(text: string, position: number): boolean {
  const mark = text.charAt(position);
  if (!WEAK.test(mark)) return false;
  return CJK.test(mark) || position === text.length - 1 || SPACE.test(text.charAt(position + 1));
}

/** Where the pieces end. A short tail has no end of its own: it belongs to the piece before it. */
function cuts(text: string): number[] {
  const weighed = weights(text);
  const ends: number[] = [];
  let start = 0;
  for (;;) {
    const last = lastOfPiece(text, weighed, start);
    if (last === undefined) break;
    start = last + 1;
    while (CLOSERS.test(text.charAt(start)) || SPACE.test(text.charAt(start))) start++;
    ends.push(start);
  }
  const isShortTail = ends.length > 0 && sum(weighed.slice(start)) < MIN_TAIL;
  return isShortTail || start >= text.length ? ends : [...ends, text.length];
}

/** The position after which the piece that begins at `start` is cut; none when it runs to the end. */
function lastOfPiece(text: string, weighed: readonly number[], start: number): number | undefined {
  let weight = 0;
  let weak: { position: number; weight: number } | undefined;
  for (let position = start; position < text.length; position++) {
    weight += weighed[position] ?? 0;
    const isWeak = endsWeak(text, position);
    if (isWeak) weak = { position, weight };
    if (weight >= SPLIT_AT && endsSentence(text, position)) return position;
    if (weight >= WEAK_AT && isWeak) return position;
    if (weight < MAX) continue;
    if (weak && weak.position > start && weak.weight >= MIN_TAIL) return weak.position;
    return gapBefore(text, position, start);
  }
  return undefined;
}

function gapBefore(text: string, position: number, start: number): number {
  for (let at = position; at > start; at--) {
    if (SPACE.test(text.charAt(at)) || CJK.test(text.slice(at - 1, at + 1))) return at;
  }
  return position;
}

/** The time at which a turn's words pass a weight. */
function partialClock(marks: readonly WeightMark[], startMs: number, endMs: number) {
  const kept = marks.filter(({ weight, ms }) => ms >= startMs && weight > 0);
  const [first] = kept;
  if (!first) return undefined;
  const lag = first.ms - startMs;
  return (passed: number) => {
    const mark = kept.find(({ weight }) => weight > passed);
    return mark && Math.min(Math.max(mark.ms - lag, startMs), endMs);
  };
}

function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
