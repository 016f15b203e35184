/** What the back end doesn't have yet of a meeting. Asked at every partial, so it walks the lines only when they changed. */
import { type LiveStatus, type SessionLine, statusOf } from './live-view.ts';
import type { LiveNotes } from './session-notes.ts';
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
  const notes = isHeld ? undefined : writer.notes.unsent(view.meetingId);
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
