/** The writes of a running meeting: one at a time, every few seconds while it changes, a heartbeat while it doesn't. */
import {
  describeError,
  isSessionGone,
  isStatus,
  type QuarroApiError,
} from '../../account/back-end/quarro-api-error.ts';
import { inBatches } from '../../base/values/batches.ts';
import { present, recordOf } from '../../base/values/stored-values.ts';
import { isHolding, markSent, pending } from './pending.ts';
import { amend, type Entry, stopTimers, type Writer } from './writer-state.ts';

export const MAX_LIVE_LINES_PER_WRITE = 200;
const FLUSH_LINES = 20;
const FLUSH_MS = 5000;
const HEARTBEAT_MS = 30_000;
const LIVE_SESSION_HELD_HEARTBEAT_MS = 5 * 60_000;

/** Sees to it that the meeting's next write happens when it is due. */
export function kick(writer: Writer, entry: Entry): void {
  const { meetingId, endedAt } = entry.view;
  if (entry.writing || entry.closed || entry.finishing || entry.withdrawn) return;
  if (writer.entries.get(meetingId) !== entry || !writer.records.get(meetingId)?.sessionId) return;
  const { lines, changed } = pending(writer, entry);
  // Without a network the lines stay pending, and "at once" would be a loop.
  if (lines.length >= FLUSH_LINES && !entry.lastWriteFailed) writeInBackground(writer, entry);
  else if (changed) writeAfter(writer, entry, FLUSH_MS);
  else if (endedAt) stopTimers(entry);
  else writeAfter(writer, entry, isHolding(entry) ? LIVE_SESSION_HELD_HEARTBEAT_MS : HEARTBEAT_MS);
}

function writeAfter(writer: Writer, entry: Entry, sinceLastWrite: number): void {
  const due = entry.lastWrite + sinceLastWrite;
  if (entry.timer?.due === due) return;
  entry.timer?.cancel();
  const { cancel } = writer.schedule(
    () => writeInBackground(writer, entry),
    Math.max(0, due - writer.elapsed()),
  );
  entry.timer = { due, cancel };
}

function writeInBackground(writer: Writer, entry: Entry): void {
  stopTimers(entry);
  writeNow(writer, entry).catch((failure) => {
    writer.log(`[live-session] a write did not get through (${describeError(failure)})`);
  });
}

/** Writes what is pending. No other write of the meeting may be under way. */
export function writeNow(writer: Writer, entry: Entry): Promise<void> {
  const written = write(writer, entry);
  const after = (hasFailed: boolean) => () => {
    entry.writing = undefined;
    entry.lastWriteFailed = hasFailed;
    kick(writer, entry);
  };
  entry.writing = written.then(after(false), after(true));
  return written;
}

/** An answer after which asking again is of no use. */
export function isRefusal(failure: unknown): failure is QuarroApiError {
  return isStatus(failure, 400, 403, 404, 409);
}

async function write(writer: Writer, entry: Entry): Promise<void> {
  const { meetingId, owner } = entry.view;
  const sessionId = writer.records.get(meetingId)?.sessionId;
  if (entry.closed || !sessionId) return;
  const due = pending(writer, entry);
  entry.lastWrite = writer.elapsed();
  const isFirst = entry.sentStatus === undefined;
  const deviceId = isFirst ? await deviceFor(writer, entry) : undefined;

  // Whether the lines are to stay here is only known from the answer to the write that names this computer.
  const live = deviceId ? { ...due.status, deviceId } : due.status;
  const notes = deviceId ? undefined : due.notes;
  const [firstPart = [], ...parts] = deviceId ? [] : inBatches(due.lines, MAX_LIVE_LINES_PER_WRITE);
  const isWanted = () => !entry.withdrawn && !writer.discarded.has(meetingId);
  try {
    if (!isWanted()) return;
    const api = writer.api(owner);
    const lines = firstPart.length > 0 ? firstPart : undefined;
    const answer = await api.writeLiveSession(sessionId, present({ live, lines, notes }));
    markSent(entry, firstPart);
    entry.sentStatus = due.statusText;
    if (isFirst) opened(writer, entry, answer?.live);
    writer.notes.sent(meetingId, notes);
    for (const part of parts) {
      if (!isWanted()) return;
      await api.writeLiveSession(sessionId, { live, lines: part });
      markSent(entry, part);
    }
  } catch (failure) {
    if (!isRefusal(failure)) throw failure;
    close(writer, entry, failure);
  }
}

async function deviceFor({ device, log }: Writer, { view, finishing }: Entry): Promise<string | undefined> {
  // A meeting that is being ended has nothing to hold its lines back for.
  if (view.transcript !== 'live' || finishing) return undefined;
  try {
    return await device(view.owner);
  } catch (failure) {
    log(`[live-session] this Mac's device is not known (${describeError(failure)})`);
    return undefined;
  }
}

/** The first write was answered. */
function opened(writer: Writer, entry: Entry, live: unknown): void {
  const { view, session } = entry;
  if (recordOf(live).lines === 'at_end') {
    entry.held = true;
    amend(writer, view.meetingId, { held: true });
    writer.log('[live-session] the lines stay on this Mac until End');
  }
  if (!session || entry.withdrawn || writer.discarded.has(view.meetingId)) return;
  writer.listed(view.owner, { ...session, state: { ...session.state, live } });
}

function close(writer: Writer, entry: Entry, refusal: QuarroApiError): void {
  const { meetingId } = entry.view;
  const { shownStatus } = refusal;
  entry.closed = true;
  if (isStatus(refusal, 409)) writer.log('[live-session] the session takes no more live writes');
  else if (isSessionGone(refusal)) {
    writer.log('[live-session] the session was deleted: the meeting is dropped');
    amend(writer, meetingId, { deleted: true });
  } else {
    writer.log(`[live-session] live writes refused (${shownStatus}): the meeting takes today's path`);
    amend(writer, meetingId, { off: true });
  }
}
