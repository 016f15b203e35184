/** What the back end doesn't have yet of a meeting. Asked at every partial, so it walks the lines only when they changed. */
import { MAX_LIVE_NOTES_BYTES } from '../notes/notes-limit.ts';
import { type LiveNotes, type LiveStatus, type SessionLine, statusOf } from './live-view.ts';
import type { Entry, Writer } from './writer-state.ts';

export interface Pending {
  lines: readonly SessionLine[];
  notes?: LiveNotes;
  status: LiveStatus;
  statusText: string;
  changed: boolean;
}

export function pending(writer: Writer, entry: Entry): Pending {
  const { view } = entry;
  const isHeld = isHolding(entry);
  const lines = view.transcript === 'live' && !isHeld ? unsentLines(entry) : [];
  const notes = !isHeld && view.notes.rev > entry.sentNotesRev ? fitting(writer, entry) : undefined;
  const status = statusOf(view);
  const statusText = JSON.stringify(status);
  const changed = lines.length > 0 || notes !== undefined || statusText !== entry.sentStatus;
  return { lines, notes, status, statusText, changed };
}

export function isHolding({ held, finishing }: Entry): boolean {
  return held === true && !finishing;
}

export function markSent(entry: Entry, lines: readonly SessionLine[]): void {
  for (const line of lines) entry.sent.set(line.id, line);
  if (lines.length > 0) entry.unsent = undefined;
}

export function fits({ text }: LiveNotes): boolean {
  return Buffer.byteLength(text) <= MAX_LIVE_NOTES_BYTES;
}

/** The meeting's notes, unless they are more than the back end keeps. */
export function fitting({ log }: Writer, entry: Entry): LiveNotes | undefined {
  if (fits(entry.view.notes)) return entry.view.notes;
  if (!entry.notesOverCap) log('[live-session] the notes are over the cap: not written');
  entry.notesOverCap = true;
  return undefined;
}

function unsentLines(entry: Entry): SessionLine[] {
  const { view, sent } = entry;
  if (entry.unsent?.of !== view.lines) {
    entry.unsent = { of: view.lines, lines: view.lines.filter((line) => !isSame(line, sent.get(line.id))) };
  }
  return entry.unsent.lines;
}

/** A change of times alone isn't worth a write. */
function isSame(line: SessionLine, sent: SessionLine | undefined): boolean {
  return line.who === sent?.who && line.text === sent.text && line.speaker === sent.speaker;
}
