/** Sheets that are plain text: CSV, with whatever separates its fields, and TSV. */
import { roomForRows } from './room.ts';
import { ROWS_READ, type Sheet, toSheet } from './sheet.ts';

export type TextFormat = 'csv' | 'tsv';

export function textFormat(name: string, mimeType = ''): TextFormat | undefined {
  if (/\.tsv$/i.test(name) || mimeType.startsWith('text/tab-separated-values')) return 'tsv';
  return /\.csv$/i.test(name) || mimeType.startsWith('text/csv') ? 'csv' : undefined;
}

/** Excel's own first line, which names the separator and is no row. */
const NAMED_SEPARATOR = /^sep=([^\w\r\n"])(?:\r\n|\r|\n|$)/i;

export function textSheet(written: string, format: TextFormat): Sheet {
  const [line = '', named] = NAMED_SEPARATOR.exec(written) ?? [];
  const text = written.slice(line.length);
  const separator = named ?? (format === 'tsv' ? '\t' : separatorOf(text));
  const records = readRecords(text, separator, ROWS_READ);
  records.forEach(roomForRows());
  return toSheet('Sheet1', records, countTextRows(text));
}

/**
 * What parts the columns: in many countries the comma is taken by the numbers. A title above the table has no
 * separator, and doesn't count.
 */
function separatorOf(text: string): string {
  const lines = text
    .slice(0, 10_000)
    .replace(/"(?:[^"]|"")*"/g, '')
    .split(/[\r\n]+/);
  const first = lines.find((line) => /[,;\t|]/.test(line.trim())) ?? '';
  const uses = (separator: string) => first.split(separator).length;
  return [',', ';', '\t', '|'].reduce((best, each) => (uses(each) > uses(best) ? each : best));
}

/** The fields stay as they were written: "007" is no number here. Records of nothing but blanks are left out. */
export function readRecords(text: string, separator: string, most: number): string[][] {
  const fieldEnd = new RegExp(`[\\${separator}\\r\\n]|$`, 'g');
  const records: string[][] = [];
  let record: string[] = [];
  for (let at = 0; at <= text.length && records.length < most; ) {
    const quoted = text[at] === '"' ? closingQuote(text, at + 1) : undefined;
    const rest = quoted === undefined ? at : quoted + 1;
    fieldEnd.lastIndex = rest;
    const end = fieldEnd.exec(text)?.index ?? text.length;
    record.push(text.slice(at + 1, quoted ?? 0).replaceAll('""', '"') + text.slice(rest, end));
    at = end + 1;
    if (text[end] === separator) continue;
    if (record.length > 1 || record[0]?.trim()) records.push(record);
    record = [];
  }
  return records;
}

/** Two quotes stand for one that belongs to the field. */
function closingQuote(text: string, from: number): number {
  let at = text.indexOf('"', from);
  while (at >= 0 && text[at + 1] === '"') at = text.indexOf('"', at + 2);
  return at < 0 ? text.length : at;
}

const [LINE_FEED, RETURN, SPACE, QUOTE] = [0x0a, 0x0d, 0x20, 0x22];

/** All records but the first. A line break between quotes belongs to its field. */
export function countTextRows(text: string): number {
  let records = 0;
  let hasContent = false;
  let isQuoted = false;
  for (let at = 0; at < text.length; at++) {
    const character = text.charCodeAt(at);
    if (character === QUOTE) {
      if (isQuoted && text.charCodeAt(at + 1) === QUOTE) at++;
      else isQuoted = !isQuoted;
      hasContent = true;
    } else if (!isQuoted && (character === LINE_FEED || character === RETURN)) {
      if (hasContent) records++;
      hasContent = false;
    } else if (isQuoted || character !== SPACE) hasContent = true;
  }
  if (hasContent) records++;
  return Math.max(records - 1, 0);
}
