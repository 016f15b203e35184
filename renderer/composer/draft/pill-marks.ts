/**
 * A draft is one string, in which each pill stands as one private-use character: its mark. So a pill is one step of
 * the caret, and whatever moves words moves pills. Marks never leave the page.
 */
export type PillMark = string;

/** For `replace` and `matchAll`; `isMark` asks of one character. */
export const ALL_MARKS = /[\uE000-\uF7FF]/g;

/** The id of a mention pill that names no recipient, and its mark. */
export const MENTION = 'mention';
export const MENTION_MARK = '\uE000';
export const MENTION_ID_PREFIX = 'mention:';

const FIRST = 0xe100;
const LAST = 0xf7ff;

const marks = new Map<string, PillMark>();
/** What each mark stands for, in the order of their last use. */
const ids = new Map<PillMark, string>();

/** A pill has the same mark in every draft of the window. */
export function pillMark(id: string): PillMark {
  const mark = marks.get(id) ?? freeMark();
  marks.set(id, mark);
  use(mark, id);
  return mark;
}

export function idOf(character: string): string | undefined {
  const id = ids.get(character);
  if (id !== undefined) use(character, id);
  return id;
}

/**
 * A mark for another pill. After thousands of them the one used the longest ago makes way: no draft has it, since all
 * are read as they change.
 */
function freeMark(): PillMark {
  const [oldest] = ids;
  if (!oldest || ids.size <= LAST - FIRST) return String.fromCharCode(FIRST + ids.size);
  const [mark, id] = oldest;
  marks.delete(id);
  return mark;
}

function use(mark: PillMark, id: string): void {
  ids.delete(mark);
  ids.set(mark, id);
}

export function marksIn(text: string): PillMark[] {
  return text.match(ALL_MARKS) ?? [];
}

export function idsIn(text: string): string[] {
  return marksIn(text).flatMap((mark) => idOf(mark) ?? []);
}

export function mentionPillId(recipientKey: string): string {
  return MENTION_ID_PREFIX + recipientKey;
}

export function isMentionId(id: string | undefined): boolean {
  return id?.startsWith(MENTION_ID_PREFIX) ?? false;
}

export function isMark(character: string | undefined): boolean {
  return character !== undefined && character >= MENTION_MARK && character <= '\uF7FF';
}

export function isMentionMark(character: string): boolean {
  return character === MENTION_MARK || isMentionId(idOf(character));
}

export function stripMarks(text: string): string {
  return text.replace(ALL_MARKS, '');
}

export interface Span {
  start: number;
  end: number;
}

/**
 * Each run of marks with the blanks around it. The blanks before it are found by hand: as one pattern this takes the
 * square of a long run of blanks.
 */
export function markRuns(text: string): Span[] {
  const runs: Span[] = [];
  let floor = 0;
  for (const match of text.matchAll(/[\uE000-\uF7FF]+[ \t]*/g)) {
    let start = match.index;
    while (start > floor && (text[start - 1] === ' ' || text[start - 1] === '\t')) start -= 1;
    floor = match.index + match[0].length;
    runs.push({ start, end: floor });
  }
  return runs;
}

export function replaceMarkRuns(text: string, replace: (run: string) => string): string {
  let result = '';
  let at = 0;
  for (const { start, end } of markRuns(text)) {
    result += text.slice(at, start) + replace(text.slice(start, end));
    at = end;
  }
  return result + text.slice(at);
}
