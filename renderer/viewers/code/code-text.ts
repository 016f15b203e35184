/** A file as lines: so much of its beginning as a page can draw at once. */
import { language, t } from '../../kit/translator.ts';
import { readFileText } from '../frame/viewer.ts';

const MAX_BYTES = 512 * 1024;
const MAX_LINES = 5000;

export interface CodeText {
  lines: readonly string[];
  /** What of the file is missing. */
  note?: string;
}

export async function loadLines(url: string): Promise<CodeText> {
  const { text, truncated } = await readFileText(url, MAX_BYTES);
  const { lines, cut } = capLines(text);
  if (cut) return { lines, note: t('files.first-lines', { count: MAX_LINES.toLocaleString(language) }) };
  return truncated ? { lines, note: t('files.beginning') } : { lines };
}

/** A line break ends a line: after the last one there is no other. */
export function capLines(text: string, maxLines = MAX_LINES): { lines: string[]; cut: boolean } {
  const lines = text.split(/\r\n|\r|\n/);
  if (lines.at(-1) === '') lines.pop();
  return { lines: lines.slice(0, maxLines), cut: lines.length > maxLines };
}
