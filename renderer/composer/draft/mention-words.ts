/** Words that begin with "@", or with the wide "＠" of Japanese and Chinese keyboards. */
import { UNSPACED } from '../../../main/base/values/unspaced.ts';
import type { Span } from './pill-marks.ts';

const MENTION_WORD = /(?<![^\s\uE000-\uF7FF])[@＠]([^\s\uE000-\uF7FF]+)/g;
const WORD_END = /[\s\uE000-\uF7FF]/;
const OPENING_SIGN = new RegExp(String.raw`(?<![^\s\uE000-\uF7FF${UNSPACED}])[@＠]`, 'gu');

export interface MentionWord extends Span {
  name: string;
}

export function mentionWords(text: string): MentionWord[] {
  return [...text.matchAll(MENTION_WORD)].map(({ index, 0: word, 1: name = '' }) => ({
    start: index,
    end: index + word.length,
    name,
  }));
}

/**
 * The name that is being typed before the caret; it may still be empty. Behind a Japanese or Chinese word it needs no
 * blank. There it only opens the list and addresses nobody by itself: in "10時@会議室" no one is meant.
 */
export function mentionAt(draft: string, caret: number): { start: number; query: string } | undefined {
  const typed = draft.slice(0, caret);
  const start = [...typed.matchAll(OPENING_SIGN)].at(-1)?.index;
  if (start === undefined) return undefined;
  const query = typed.slice(start + 1);
  return WORD_END.test(query) ? undefined : { start, query };
}

export function withoutMention(draft: string, start: number, caret: number): string {
  const spaceStandsDouble = draft[start - 1] === ' ' && draft[caret] === ' ';
  return draft.slice(0, start) + draft.slice(spaceStandsDouble ? caret + 1 : caret);
}
