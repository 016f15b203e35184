/** A transcript is read forwards and a chat backwards, a page at a time. */
import { createHash, type Hash } from 'node:crypto';
import { present } from '../../base/values/stored-values.ts';
import type { TranscriptPage, TranscriptTurn } from './transcript-turn.ts';

const TRANSCRIPT_PAGE_SIZE = 200;

export function page(
  rows: readonly TranscriptTurn[],
  offset: number,
  revision = revisionOf(rows),
): TranscriptPage {
  const end = offset + TRANSCRIPT_PAGE_SIZE;
  return present({
    turns: rows.slice(offset, end),
    nextCursor: end < rows.length ? String(end) : undefined,
    revision,
  });
}

export function pageBefore(
  rows: readonly TranscriptTurn[],
  end: number,
  revision = revisionOf(rows),
): TranscriptPage {
  const last = Math.min(end, rows.length);
  const first = Math.max(0, last - TRANSCRIPT_PAGE_SIZE);
  return present({
    turns: rows.slice(first, last).map((row, at) => ({ position: first + at, ...row })),
    nextCursor: first > 0 ? String(first) : undefined,
    revision,
  });
}

/** Changes when pages that were read before no longer fit the list. */
export function revisionOf(rows: readonly TranscriptTurn[], hash = hashOf(rows)): string {
  return `${rows.length}-${hash.digest('hex')}`;
}

/** A long list is added to its hash piece by piece. */
export function hashOf(rows: readonly TranscriptTurn[], hash = createHash('sha1')): Hash {
  const shown = rows.map((row) =>
    JSON.stringify([
      row.author,
      row.timestamp,
      row.offsetMs,
      row.audioId,
      row.text,
      row.correction,
      row.remembered?.map(({ id }) => id),
      row.plans?.map(({ planId }) => planId),
      row.readBy,
      row.repliedBy,
      row.editedAt,
    ]),
  );
  return hash.update(shown.join(''));
}
