/**
 * A word on what a file holds. Agents write these files and the core reads them unasked, on its one thread: so each
 * reader goes through its text once, and no pattern here looks far ahead from many places.
 */
import { firstCodePoints, normalizeLine } from '../../base/values/text.ts';

export interface Summary {
  line?: string;
  /** Of a table, without its header. */
  rows?: number;
  pages?: number;
}

const LINE_LENGTH = 120;
const ZERO = '0'.charCodeAt(0);
const ENTITIES: Record<string, string> = {
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#39;': "'",
};
const ENTITY = new RegExp(Object.keys(ENTITIES).join('|'), 'g');

export function htmlLine(html: string): string | undefined {
  return innerText(html, 'title') || innerText(html, 'h1') || undefined;
}

function innerText(html: string, element: string): string {
  const opening = html.search(new RegExp(`<${element}[\\s/>]`, 'i'));
  const openingEnd = opening < 0 ? -1 : html.indexOf('>', opening);
  const rest = openingEnd < 0 ? '' : html.slice(openingEnd + 1);
  const inner = rest.slice(0, Math.max(0, rest.search(new RegExp(`</${element}\\s*>`, 'i'))));
  // After the last ">" no tag can end, and every "<" there would be followed to the end of the text in vain.
  const tagsEnd = inner.lastIndexOf('>') + 1;
  const words = inner.slice(0, tagsEnd).replace(/<[^>]*>/g, ' ') + inner.slice(tagsEnd);
  return normalizeLine(words.replace(ENTITY, (entity) => ENTITIES[entity] ?? entity));
}

export function markdownLine(markdown: string): string | undefined {
  const lines = markdown.split('\n').map((line) => line.trim());
  const first =
    lines.find((line) => /^#{1,6}\s+\S/.test(line)) ??
    lines.find((line) => line && !line.startsWith('---')) ??
    '';
  return firstCodePoints(first.replace(/^#{1,6}\s+/, '').replace(/[*_`]/g, ''), LINE_LENGTH) || undefined;
}

export function csvLine(csv: string): Summary {
  const [firstLine = ''] = csv.split('\n', 1);
  const header = firstLine.trim();
  if (!header) return {};
  // Even empty cells fill the line with what stands between them: more than these are never shown.
  const cells = header.split(/[,;\t]/, LINE_LENGTH).map((cell) => cell.replace(/^"|"$/g, '').trim());
  return { line: firstCodePoints(cells.join(', '), LINE_LENGTH), rows: filledLines(csv, firstLine.length) };
}

function filledLines(text: string, from: number): number {
  const filled = /\S/g;
  let lines = 0;
  for (let at = from; at < text.length; at += 1) {
    // Nearly every line begins with a plain character, and is counted without the cost of a pattern.
    if (!isPlain(text.charCodeAt(at))) {
      filled.lastIndex = at;
      if (!filled.test(text)) break;
      at = filled.lastIndex - 1;
    }
    lines += 1;
    while (at < text.length && text[at] !== '\n') at += 1;
  }
  return lines;
}

function isPlain(code: number): boolean {
  return code > 0x20 && code < 0x7f;
}

/** The pages form a tree, each node of which counts those below it: the root's count is the largest. */
export function pdfPages(pdf: string): Summary {
  const node = /\/Type\s*\/Pages\b/g;
  const count = /\/Count\s+(?=\d)/g;
  const nextCount = () => (count.test(pdf) ? count.lastIndex : Number.POSITIVE_INFINITY);
  let pages = 0;
  // Both patterns only move forward, each through the text once.
  for (let number = nextCount(); number < pdf.length && node.test(pdf); ) {
    const start = pdf.lastIndexOf('>', node.lastIndex - 1);
    const end = pdf.indexOf('>', node.lastIndex);
    node.lastIndex = end < 0 ? pdf.length : end;
    for (; number < node.lastIndex; number = nextCount()) {
      if (number > start) pages = Math.max(pages, numberAt(pdf, number));
    }
  }
  return pages > 0 ? { pages } : {};
}

/** A number in a text. One too large to count exactly is no number of pages. */
function numberAt(text: string, place: number): number {
  let number = 0;
  for (let at = place; number <= Number.MAX_SAFE_INTEGER; at += 1) {
    const digit = text.charCodeAt(at) - ZERO;
    if (!(digit >= 0 && digit <= 9)) return number;
    number = number * 10 + digit;
  }
  return 0;
}
