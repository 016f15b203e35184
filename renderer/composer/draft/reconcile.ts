/** Keeps the marks of a draft in step with its pills: one mark for each pill, and none besides. */
import {
  ALL_MARKS,
  idOf,
  isMark,
  MENTION_MARK,
  marksIn,
  pillMark,
  replaceMarkRuns,
  stripMarks,
} from './pill-marks.ts';

export interface PresentPills {
  /** There is a mention pill that names no recipient. Counts only where `mentions` is not given. */
  mention?: boolean;
  mentions?: readonly string[];
  items?: readonly string[];
  /** Where items without a mark go; else to the end. Mentions without one go to the front. */
  at?: number;
}

export function reconcile(text: string, { mention = false, mentions, items = [], at }: PresentPills): string {
  const leading = mentions?.map(pillMark) ?? (mention ? [MENTION_MARK] : []);
  const inline = items.map(pillMark);
  const unplaced = new Set([...leading, ...inline]);
  const keepFirst = (part: string) =>
    part.replace(ALL_MARKS, (found) => {
      const mark = found === MENTION_MARK ? (leading[0] ?? '') : found;
      return unplaced.delete(mark) ? mark : '';
    });
  const missing = (marks: string[]) => marks.filter((mark) => unplaced.delete(mark));

  const cut = at === undefined ? text.length : wholeCharacterAt(text, at);
  const head = keepFirst(text.slice(0, cut));
  const tail = keepFirst(text.slice(cut));
  const body = head + missing(inline).join('') + tail;
  const front = missing(leading).join(' ');
  const needsSpace = front !== '' && /^\S/.test(body) && !isMark(body[0]);
  return front + (needsSpace ? ' ' : '') + body;
}

function wholeCharacterAt(text: string, at: number): number {
  return (text.codePointAt(at - 1) ?? 0) > 0xffff ? at + 1 : at;
}

export function uniqueMarks(text: string): string {
  const seen = new Set<string>();
  return replaceMarkRuns(text, (run) => {
    const known = seen.size;
    const kept = run.replace(ALL_MARKS, (mark) => {
      if (seen.has(mark)) return '';
      seen.add(mark);
      return mark;
    });
    return seen.size > known ? kept : ' ';
  });
}

/**
 * Puts the pills of a message that was taken back into the draft. With `prepend` its words come too; without, the
 * draft still holds them.
 */
export function restoreInline(current: string, submitted: string, prepend: boolean): string {
  if (prepend) return uniqueMarks(current === '' ? submitted : `${submitted}\n${current}`);

  const waiting = marksByPlace(submitted);
  const returning = new Set(marksIn(submitted).filter((mark) => idOf(mark) !== undefined));
  let result = '';
  let place = 0;
  for (const character of current) {
    if (returning.has(character)) continue;
    if (!isMark(character)) {
      result += waiting.get(place) ?? '';
      waiting.delete(place);
      place += character.length;
    }
    result += character;
  }
  return uniqueMarks(result + [...waiting.values()].join(''));
}

/** The marks of pills, by where they stand in the text without its marks. */
function marksByPlace(text: string): Map<number, string> {
  const marks = new Map<number, string>();
  for (const { 0: mark, index } of text.matchAll(ALL_MARKS)) {
    if (idOf(mark) === undefined) continue;
    const place = stripMarks(text.slice(0, index)).length;
    marks.set(place, (marks.get(place) ?? '') + mark);
  }
  return marks;
}
