/** Words that begin with "@", or with the wide "＠" of Japanese and Chinese keyboards. */
import { isWordCharacter } from './caret-steps.ts';
import type { Span } from './pill-marks.ts';

const MENTION_WORD = /(?<![^\s\uE000-\uF7FF])[@＠]([^\s\uE000-\uF7FF]+)/g;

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

/** The word that is being typed before the caret; its name may still be empty. */
export function mentionAt(draft: string, caret: number): { start: number; query: string } | undefined {
  const end = Math.min(caret, draft.length);
  let start = end;
  while (isWordCharacter(draft[start - 1])) start -= 1;
  const isMention = start < end && (draft[start] === '@' || draft[start] === '＠');
  return isMention ? { start, query: draft.slice(start + 1, end) } : undefined;
}

export function withoutMention(draft: string, start: number, caret: number): string {
  const spaceStandsDouble = draft[start - 1] === ' ' && draft[caret] === ' ';
  return draft.slice(0, start) + draft.slice(spaceStandsDouble ? caret + 1 : caret);
}
