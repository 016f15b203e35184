/**
 * The text of a passage. Each fact that the product AI remembers is a line of a list and ends in a hidden mark, by
 * which the back end knows it again:
 *
 *   - Likes the phone better than mail <!-- noriva:key contact.channel -->
 *
 * People see and edit the words; the marks stay where they are until their line goes.
 */

/** One fact, or the lines between two. Joined in order, the pieces of all fields are the text again. */
export interface MemoryField {
  /** What opens the line of a fact. */
  prefix: string;
  value: string;
  /** Only a fact has one. */
  key?: string;
  /** The mark, with all that stands around it. */
  suffix: string;
}

const FENCE = /^ {0,3}(`{3,}|~{3,})(.*)$/s;
const MARK = /<!-- noriva:key ([^\s>]+) -->[ \t]*$/;
const BULLET = /^[ \t]*[-*][ \t]+/;

export function memoryFields(content: string): MemoryField[] {
  const fields: MemoryField[] = [];
  let prose = '';
  let fence: string | undefined;
  const endProse = () => {
    if (prose) fields.push({ prefix: '', value: prose, suffix: '' });
    prose = '';
  };

  const lines = content.split('\n');
  lines.forEach((line, place) => {
    const end = place < lines.length - 1 ? '\n' : '';
    const fact = fence === undefined ? factOf(line) : undefined;
    if (fact) {
      endProse();
      fields.push({ ...fact, suffix: fact.suffix + end });
    } else {
      fence = fenceAfter(line, fence);
      prose += line + end;
    }
  });
  endProse();
  return fields.length > 0 ? fields : [{ prefix: '', value: '', suffix: '' }];
}

/** The fence that is open after a line: marks inside a block of code are part of the code. */
function fenceAfter(line: string, open: string | undefined): string | undefined {
  const [, run = '', info = ''] = FENCE.exec(line) ?? [];
  if (open === undefined) return run && !(run.startsWith('`') && info.includes('`')) ? run : undefined;
  return run.startsWith(open) && info.trim() === '' ? undefined : open;
}

/** The mark is looked for first: one pattern for the whole line would read a long run of blanks again and again. */
function factOf(line: string): MemoryField | undefined {
  const mark = MARK.exec(line);
  const head = mark ? line.slice(0, mark.index) : '';
  const bullet = BULLET.exec(head)?.[0];
  if (!mark || !bullet) return undefined;
  // Without words, the last blank is the mark's.
  const start = bullet.length < head.length ? bullet.length : bullet.length - 1;
  const end = endOfWords(head, start);
  const prefix = head.slice(0, start);
  if (end === head.length || !BULLET.test(prefix)) return undefined;
  return { prefix, value: head.slice(start, end), key: mark[1], suffix: line.slice(end) };
}

function endOfWords(text: string, start: number): number {
  let end = text.length;
  while (end > start && ' \t'.includes(text.charAt(end - 1))) end--;
  return end;
}

/** What was typed into a text's fields, by their places. */
export type TypedFields = ReadonlyMap<number, string>;

/** The text with what was typed into its fields. A fact without words goes, and its mark with it. */
export function withTyped(fields: readonly MemoryField[], typed: TypedFields): string {
  return fields
    .map(({ prefix, value, key, suffix }, place) => {
      const text = typed.get(place);
      if (text === undefined) return prefix + value + suffix;
      if (key === undefined) return text;
      return text.trim() === '' ? '' : prefix + onOneLine(text) + suffix;
    })
    .join('');
}

/** A fact is one line: a break in it, and the blanks around that, are one blank. */
export function onOneLine(text: string): string {
  const lines = text.split('\n');
  const last = lines.length - 1;
  return lines
    .map((line, place) => {
      const start = place === 0 ? line : line.trimStart();
      return place === last ? start : start.trimEnd();
    })
    .filter((line, place) => line !== '' || place === 0 || place === last)
    .join(' ');
}

/** The memory as people read it. */
export function visibleMemory(content: string): string {
  return memoryFields(content)
    .map(({ value, key, suffix }) =>
      key === undefined ? value : `- ${value}${suffix.endsWith('\n') ? '\n' : ''}`,
    )
    .join('');
}
