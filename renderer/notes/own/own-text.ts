import { codeLinesOf } from '../../kit/notes/code-lines.ts';

/** The user's own words among the notes: a heading, where they begin with one, and what stands below it. */
export function ownTextOf(block: string): { heading: string; text: string } {
  const lines = block.split('\n');
  const first = lines.findIndex((line) => line.trim() !== '');
  const heading = lines[first] ?? '';
  if (!/^#{1,6}\s/.test(heading)) return { heading: '', text: block };
  const text = lines.slice(first + 1).join('\n');
  return { heading, text: text.replace(/^(?:[ \t]*\n)+/, '').trimEnd() };
}

/** Words that are further in would be code, were the line above them empty. */
const BELOW_QUOTE = /^ {0,3}[^\s>]/;

/**
 * As Markdown that means what was typed: a quote ends with its last line that has the mark. Without an empty line
 * below it, what the user thinks of it would read as part of what somebody else said.
 */
export function asMarkdown(typed: string): string {
  const lines = typed.split('\n');
  const code = codeLinesOf(typed);
  const endsQuote = (line: string, at: number) =>
    /^[ \t]*>/.test(line) && !code.has(at) && BELOW_QUOTE.test(lines[at + 1] ?? '');
  return lines.map((line, at) => (endsQuote(line, at) ? `${line}\n` : line)).join('\n');
}
