/** A session's notes in the pieces that are each drawn in their own way. */
import { codeLinesOf } from './code-lines.ts';
import { boardRunAt, overviewStatsFor } from './overview-board.ts';

export interface NotePiece {
  kind: 'markdown' | 'board' | 'checklist';
  text: string;
}

interface Section {
  raw: string;
  /** It begins with a heading of the second level. */
  h2: boolean;
}

const HEADING = /^ {0,3}##(?:[ \t]|$)/;
const CHECKLIST = /^.*\n(?:[ \t]*\n)*- \[[ x]\] /;
const TASK = /^- \[[ x]\] /m;

/** Only the first list to tick off stands apart, and one board in the text on each side of it. */
export function piecesOf(content: string): NotePiece[] {
  const sections = TASK.test(content) ? sectionsOf(content) : [];
  const checklist = sections.find(({ raw, h2 }) => h2 && CHECKLIST.test(raw));
  if (!checklist) return proseOf(content);
  const at = sections.indexOf(checklist);
  const joined = (part: readonly Section[]) => part.map(({ raw }) => raw).join('\n\n');
  return [
    ...proseOf(joined(sections.slice(0, at))),
    { kind: 'checklist', text: checklist.raw },
    ...proseOf(joined(sections.slice(at + 1))),
  ];
}

export function sectionsOf(content: string): Section[] {
  const codeLines = codeLinesOf(content);
  const sections: { lines: string[]; h2: boolean }[] = [{ lines: [], h2: false }];
  content.split('\n').forEach((line, number) => {
    if (HEADING.test(line) && !codeLines.has(number)) sections.push({ lines: [], h2: true });
    sections.at(-1)?.lines.push(line);
  });
  return sections
    .map(({ lines, h2 }) => ({ raw: trimBlankLines(lines.join('\n')), h2 }))
    .filter(({ raw }) => raw !== '');
}

/** The indent of the first line stays, since it may mean something. */
export function trimBlankLines(text: string): string {
  return text.replace(/^(?:[ \t]*\n)+/, '').trimEnd();
}

function proseOf(text: string): NotePiece[] {
  const run = boardRunAt(text);
  if (!run) return markdownPiece(text);
  const { before, counts } = countsAbove(text.slice(0, run.start).trimEnd());
  const rows = text.slice(run.start, run.end).trim();
  return [
    ...markdownPiece(before),
    { kind: 'board', text: counts ? `${counts}\n\n${rows}` : rows },
    ...markdownPiece(trimBlankLines(text.slice(run.end))),
  ];
}

function markdownPiece(text: string): NotePiece[] {
  return text.trim() ? [{ kind: 'markdown', text }] : [];
}

/** The line of counts right above a board belongs to it. */
function countsAbove(text: string): { before: string; counts?: string } {
  const gap = Math.max(text.lastIndexOf('\n\n'), 0);
  const lead = text.slice(gap).trim();
  if (!overviewStatsFor(lead)) return { before: text };
  return { before: text.slice(0, gap).trimEnd(), counts: lead };
}
