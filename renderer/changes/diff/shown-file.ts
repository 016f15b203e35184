/** How a changed file is looked at. */
import type { ChangedFile } from '../../../main/conversation/steps/edited-files.ts';
import { type DiffHunk, parseDiff } from './parse-diff.ts';

const MAX_REVIEW_LINES = 2000;
/** The counts are the agent's word, and say nothing of context or of a minified line. */
const MAX_WRITTEN = { lines: 20_000, characters: 2_000_000 };

export type ShownFile =
  { as: 'too-big' } | { as: 'document'; text: string } | { as: 'diff'; hunks: DiffHunk[] };

export function shownFile(file: ChangedFile): ShownFile {
  if (isTooBig(file)) return { as: 'too-big' };
  const hunks = file.diffs.flatMap(({ diff }) => parseDiff(diff));
  if (!isNewDocument(file)) return { as: 'diff', hunks };
  return { as: 'document', text: hunks.flatMap(({ lines }) => lines.map(({ text }) => text)).join('\n') };
}

function isTooBig({ added, removed, diffs }: ChangedFile): boolean {
  if (added + removed > MAX_REVIEW_LINES || diffs.some(({ truncated }) => truncated)) return true;
  const written = diffs.map(({ diff }) => diff).join('');
  return written.length > MAX_WRITTEN.characters || written.split('\n').length > MAX_WRITTEN.lines;
}

export function isNewDocument({ path, diffs, new: isNew }: ChangedFile): boolean {
  return isNew === true && diffs.length === 1 && /\.(?:md|markdown)$/i.test(path);
}

export function pathParts(path: string): { folder: string; name: string } {
  const start = path.lastIndexOf('/') + 1;
  return { folder: path.slice(0, start), name: path.slice(start) };
}
