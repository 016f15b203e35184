/** The words that a draft sends: each run of pills reads as one space, and none stands at a line's ends. */
import { markRuns, replaceMarkRuns } from './pill-marks.ts';

export interface SentWords {
  words: string;
  /** For each unit of the words, the offset in the draft that it came from. */
  places: number[];
}

const SPACED_BREAK = / \n ?|\n /g;

export function wordsOf(draft: string): string {
  if (markRuns(draft).length === 0) return draft.trim();
  return replaceMarkRuns(draft, () => ' ')
    .replace(SPACED_BREAK, '\n')
    .trim();
}

export function sentWords(draft: string): SentWords {
  const whole = { words: draft, places: new Array<number>(draft.length) };
  for (let at = 0; at < draft.length; at += 1) whole.places[at] = at;

  const pills = markRuns(draft).map(({ start, end }) => {
    const space = draft.slice(start, end).indexOf(' ');
    return { start, end, kept: start + Math.max(space, 0) };
  });
  if (pills.length === 0) return trimmed(whole);

  const spaced = collapsed(whole, pills, ' ');
  const breaks = [...spaced.words.matchAll(SPACED_BREAK)].map(({ index, 0: match }) => ({
    start: index,
    end: index + match.length,
    kept: index + match.indexOf('\n'),
  }));
  return trimmed(collapsed(spaced, breaks, '\n'));
}

/** What was typed behind the words while they were on their way. */
export function afterWords(draft: string, words: string): string {
  const now = sentWords(draft);
  const last = now.places[words.length - 1];
  const rest = last !== undefined && now.words.startsWith(words) ? draft.slice(last + 1).trimStart() : draft;
  // The pills that were sent would leave their blanks behind, and the field would not be empty.
  return wordsOf(rest) === '' ? '' : rest;
}

/**
 * A text in which each span became one character, at the place of its `kept` one. The places are shifted in their own
 * list.
 */
function collapsed(
  { words, places }: SentWords,
  spans: readonly { start: number; end: number; kept: number }[],
  character: string,
): SentWords {
  let result = '';
  let at = 0;
  const copyPlaces = (start: number, end: number) => {
    for (let from = start, to = result.length; from < end; from += 1, to += 1) places[to] = places[from] ?? 0;
  };
  for (const { start, end, kept } of spans) {
    copyPlaces(at, start);
    result += words.slice(at, start);
    copyPlaces(kept, kept + 1);
    result += character;
    at = end;
  }
  copyPlaces(at, words.length);
  result += words.slice(at);
  places.length = result.length;
  return { words: result, places };
}

function trimmed({ words, places }: SentWords): SentWords {
  const start = words.length - words.trimStart().length;
  const kept = words.trim();
  places.splice(0, start);
  places.length = kept.length;
  return { words: kept, places };
}
