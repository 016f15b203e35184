/** Making a meeting's session. The answer may come late: after the meeting was uploaded, discarded or left. */
import { describeError, isStatus, QuarroApiError } from '../../account/back-end/quarro-api-error.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import type { DeleteQueue } from './delete-queue.ts';
import { statusOf } from './live-view.ts';
import { sessionDraft } from './meeting-title.ts';
import { amend, type Entry, letGo, type Writer } from './writer-state.ts';
import { kick } from './writes.ts';

const CREATE_RETRY_MS = [5000, 15_000, 30_000];
const LONGEST_CREATE_RETRY_MS = 60_000;
/** What a gateway says while the back end is between two releases. */
const GATEWAY_STATUSES = [502, 503, 504];

export async function create(writer: Writer, deletes: DeleteQueue, entry: Entry): Promise<void> {
  const { meetingId, owner } = entry.view;
  const isAwaited = () => writer.entries.get(meetingId) === entry && !entry.retired && !entry.withdrawn;

  function answered(session: SessionRecord): void {
    if (isAwaited()) {
      entry.session = session;
      amend(writer, meetingId, { sessionId: session.id });
      writer.created(meetingId, session.id);
      kick(writer, entry);
    } else if (writer.discarded.has(meetingId)) {
      deletes.queueDelete(session.id, owner);
      writer.records.delete(meetingId);
    } else late(session.id);
  }

  /** The upload asks by the same key, and so mostly comes to this very session. */
  function late(sessionId: string): void {
    const uploaded = writer.uploaded.get(meetingId);
    if (uploaded === undefined && writer.records.get(meetingId))
      amend(writer, meetingId, { late: sessionId });
    else if (uploaded !== sessionId) deletes.queueDelete(sessionId, owner);
  }

  function failed(failure: unknown): void {
    if (!isAwaited()) return;
    // Any other failure, as of the sign-in's provider, is none of the back end's.
    const isAnswer = failure instanceof QuarroApiError && !failure.isForeign;
    if (isAnswer && !isStatus(failure, ...GATEWAY_STATUSES)) {
      writer.log(`[live-session] not made (${describeError(failure)}): the meeting takes today's path`);
      letGo(writer, meetingId);
      // The record stays for the upload, which has to know after a restart whose notes it takes along.
      amend(writer, meetingId, { off: true });
    } else if (!entry.finishing) {
      const wait = CREATE_RETRY_MS[entry.createAttempts++] ?? LONGEST_CREATE_RETRY_MS;
      entry.createRetry = writer.schedule(() => void create(writer, deletes, entry), wait);
    }
  }

  writer.creating.add(meetingId);
  try {
    const draft = sessionDraft(writer.platform, statusOf(entry.view));
    await writer.api(owner).createLiveSession(draft).then(answered, failed);
  } catch (failure) {
    writer.log(`[live-session] a create completion could not be stored (${describeError(failure)})`);
  }
  writer.creating.delete(meetingId);
  if (writer.records.get(meetingId)?.discarded) deletes.drain();
}
