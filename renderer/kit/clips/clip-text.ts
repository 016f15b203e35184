/** Notes as they leave the application: as Markdown without what only means something here, as text and as markup. */
import MarkdownIt, { type MarkdownIt as Renderer } from 'markdown-it';
import emphasisBesideCjk from 'markdown-it-cjk-friendly';
import { boundedAddresses } from '../markdown/bounded-addresses.ts';
import { escapeHtml } from '../markdown/markup.ts';
import { stripTimestamps } from '../markdown/seek-chips.ts';
import { taskMarks } from '../markdown/task-boxes.ts';
import { piecesOf } from '../notes/note-pieces.ts';
import { boardRunAt, statusRowFor } from '../notes/overview-board.ts';
import { mapProse } from '../notes/prose-lines.ts';

export function noteMarkdown(notes: string): string {
  const text = stripTimestamps(notes);
  if (!boardRunAt(text)) return text.trim();
  const pieces = piecesOf(text).map((piece) =>
    piece.kind === 'board' ? boardLines(piece.text) : piece.text.trim(),
  );
  return pieces.join('\n\n');
}

/** A board as a list: a row that follows a row stands right below it. */
export function boardLines(board: string): string {
  let lines = '';
  let isBelowRow = false;
  for (const block of board.split(/\n{2,}/).map((each) => each.trim())) {
    const row = statusRowFor(block);
    const gap = row && isBelowRow ? '\n' : '\n\n';
    lines += (lines && gap) + (row ? rowLine(row) : block);
    isBelowRow = row !== null;
  }
  return lines;
}

function rowLine({ name, status, body }: NonNullable<ReturnType<typeof statusRowFor>>): string {
  const more = body ? ` — ${body.replace(/\n+/g, ' ')}` : '';
  return `- ${name}${status && `: ${status}`}${more}`;
}

/** Code in a line comes first, so that its underscores and asterisks stay. */
const BOLD = /(`[^`]+`)|\*\*(?!\s)((?:(?!\*\*).)+)(?<!\s)\*\*|(?<!\w)__(?!\s)((?:(?!__).)+)(?<!\s)__(?!\w)/g;

/** Markdown that reads as text: lists and headings do as they are, marks around words don't. */
export function plainMarkdown(markdown: string): string {
  return mapProse(markdown, (line) =>
    line
      .replace(
        BOLD,
        (_, code?: string, stars?: string, underscores?: string) => code ?? stars ?? underscores ?? '',
      )
      .replace(/\\$/, ''),
  );
}

const renderer = new MarkdownIt()
  .disable('image')
  .use(emphasisBesideCjk)
  .use(boundedAddresses)
  .use(lowerHeadings)
  .use(taskMarks);

export function clipHtml(markdown: string): string {
  return renderer.render(markdown);
}

/** The title of what is copied stands above them all. */
function lowerHeadings(md: Renderer) {
  md.core.ruler.push('lower_headings', ({ tokens }) => {
    for (const token of tokens) {
      const [, level] = /^h([1-5])$/.exec(token.tag) ?? [];
      if (level) token.tag = `h${Number(level) + 1}`;
    }
  });
}

export function escapedLines(text: string): string {
  return escapeHtml(text).replaceAll('\n', '<br>');
}
