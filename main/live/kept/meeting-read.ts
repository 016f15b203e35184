/** While a meeting's lines stay on this computer, the product AI reads them here, through the agent daemon. */
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import { present } from '../../base/values/stored-values.ts';
import type { SessionLine } from '../session/live-view.ts';
import type { LiveNotes } from '../session/session-notes.ts';
import type { Writer } from '../session/writer-state.ts';

const MAX_MEETING_READ_LINES = 200;
const MAX_MEETING_READ_CHARS = 200_000;

export interface MeetingRead {
  /** How many lines the meeting has. */
  total: number;
  startedAt: string;
  endedAt?: string;
  readAt: string;
  notes?: LiveNotes;
  /** The newest, oldest first. */
  lines: SessionLine[];
}

export type MeetingReadAnswer =
  { ok: true; result: MeetingRead } | { ok: false; code: 'meeting_not_found' | 'meeting_unavailable' };

export function answerRead(
  read: () => MeetingRead | undefined,
  log: (line: string) => void,
): MeetingReadAnswer {
  try {
    const result = read();
    return result ? { ok: true, result } : { ok: false, code: 'meeting_not_found' };
  } catch (failure) {
    log(`[live-session] a meeting read failed (${describeError(failure)})`);
    return { ok: false, code: 'meeting_unavailable' };
  }
}

export function readMeeting(
  writer: Writer,
  sessionId: string,
  maxLines: number,
  account: string | undefined,
): MeetingRead | undefined {
  if (!account) return undefined;
  const found = Object.entries(writer.records.all()).find(([, record]) => record.sessionId === sessionId);
  if (!found) return undefined;
  const [meetingId, { owner, status, off, deleted, discarded }] = found;
  if (owner !== account || off || deleted || discarded || status.transcript !== 'live') return undefined;

  const count = Math.max(0, Math.min(maxLines, MAX_MEETING_READ_LINES));
  const view = writer.entries.get(meetingId)?.view;
  const { lines, total } = view
    ? { lines: view.lines.slice(Math.max(0, view.lines.length - count)), total: view.lines.length }
    : keptLines(writer, meetingId, count);
  const notes = writer.notes.of(meetingId);
  const startedAt = view?.startedAt ?? status.startedAt;
  if (!startedAt) return undefined;

  const head = present({
    total,
    startedAt,
    endedAt: view?.endedAt,
    readAt: new Date(writer.now()).toISOString(),
    notes: notes?.text ? notes : undefined,
    lines: [],
  });
  let budget = MAX_MEETING_READ_CHARS - JSON.stringify(head).length;
  const tooOld = lines.findLastIndex((line) => {
    budget -= JSON.stringify(line).length + 1;
    return budget < 0;
  });
  return { ...head, lines: lines.slice(tooOld + 1) };
}

function keptLines({ lines }: Writer, meetingId: string, count: number) {
  const store = lines();
  if (!store) throw new Error('the kept lines cannot be read');
  if (!store.sealed(meetingId)) throw new Error('the kept lines may be incomplete');
  return store.newest(meetingId, count);
}
