/** A stored session row as pages see it. A field that holds something unexpected is left out. */
import { instantOf } from '../../../base/values/instants.ts';
import {
  filledText,
  numberOf,
  present,
  recordOf,
  type StoredRecord,
  spokenText,
} from '../../../base/values/stored-values.ts';
import {
  hasNoSpeechAtAll,
  type SessionRecord,
  sessionTitle,
} from '../../../conversation/events/session-record.ts';
import type { LibrarySession, Processing } from '../library-session.ts';

/**
 * `present` leaves undefined fields out, so `|| undefined` turns a false flag or a zero duration
 * into an absent field. Callers should test for presence, not for `false`.
 */
export function mapSession(row: SessionRecord, tags?: string[]): LibrarySession {
  const state = recordOf(row.state);
  const { endedAt } = recordOf(state.live);
  const hasEnded = endedAt !== undefined;
  const summary = spokenText(state.sessionSummary);
  return present<LibrarySession>({
    id: row.id,
    title: sessionTitle(row),
    status: filledText(state.status),
    durationMillis: durationOf(state) || undefined,
    noSpeech: hasNoSpeechAtAll(state.audioProfiles) || undefined,
    createdAt: filledText(row.createTime),
    updatedAt: filledText(row.updateTime),
    summary,
    notesReady: Boolean(summary || recordOf(state.summaryArtifact).fileId) || undefined,
    tags,
    processing: processingOf(row),
    shared: Boolean(state.share) || undefined,
    automationId: state.sessionType === 'scheduled_task' ? filledText(state.scheduledTaskId) : undefined,
    transcriptPreview: isLivePreview(state) ? { transcribing: isTranscribing(firstAudio(state)) } : undefined,
    liveEndedAt: filledText(endedAt),
    yourNotesEditable: hasEnded || undefined,
    yourNotesChanged: (hasEnded && yourNotesChanged(state)) || undefined,
  });
}

/**
 * The order of the checks decides the stage: a meeting still going on hides a failed audio, and a
 * failure hides pending notes. Only the first audio is looked at.
 */
export function processingOf(row: SessionRecord): Processing | undefined {
  if (row.sessionType !== 'recording') return undefined;
  const state = recordOf(row.state);
  // An empty `live` record counts as a meeting in progress, because it has no `endedAt`.
  if (state.live && !recordOf(state.live).endedAt) return { stage: 'live' };
  const audio = firstAudio(state);
  if (audio.status === 'failed' || audio.status === 'limit_exceeded')
    return { stage: 'failed', reason: failureOf(audio) };
  // Once notes are being written from the live transcript, or exist, the unfinished transcription
  // is no longer shown: the stage becomes `writing_notes`, or none when nothing is pending.
  const hasNotesFromLive =
    isLivePreview(state) && (state.summaryPending === true || state.summaryArtifact !== undefined);
  if (isTranscribing(audio) && !hasNotesFromLive) {
    // A truthy `live` here belongs to a meeting that has ended, as the live stage returned
    // earlier.
    if (audio.status !== 'pending') return { stage: 'transcribing' };
    return state.live ? { stage: 'transcribing', waiting: true } : { stage: 'waiting' };
  }
  return state.summaryPending === true ? { stage: 'writing_notes' } : undefined;
}

/**
 * First in the object's key order, which is insertion order except that integer-like keys come
 * first, ascending. No audio gives an empty record, so callers can read `status` from it.
 */
function firstAudio(state: StoredRecord): StoredRecord {
  return recordOf(Object.values(recordOf(state.audioProfiles))[0]);
}

function isTranscribing({ status }: StoredRecord): boolean {
  return status === 'pending' || status === 'submitted' || status === 'transcribing';
}

/**
 * The reason is checked before the status, so `limit_exceeded` with `artifact_too_large` is
 * reported as `too_large`, not as `limit`.
 */
function failureOf({ status, failureReason }: StoredRecord) {
  if (failureReason === 'artifact_too_large') return 'too_large';
  return status === 'limit_exceeded' ? 'limit' : 'generic';
}

/**
 * Negative or unreadable durations count as 0 and cannot shorten the sum: 30000 and -5 give 30000.
 */
function durationOf(state: StoredRecord): number {
  let sum = 0;
  for (const profile of Object.values(recordOf(state.audioProfiles)))
    sum += Math.max(0, numberOf(recordOf(profile).durationMillis) ?? 0);
  return sum;
}

/** The meeting ended with a live transcript, and its recording has not been delivered yet. */
function isLivePreview(state: StoredRecord): boolean {
  // `delivered` must be exactly false; when it is absent there is no preview.
  const { transcript, endedAt, delivered, superseded } = recordOf(state.live);
  return transcript === 'live' && endedAt !== undefined && delivered === false && superseded !== true;
}

/**
 * Notes without a `generatedAt` count as older than the edit. If either time is present but
 * unreadable, or both are equal, no change is reported.
 */
function yourNotesChanged({ userNotes, summaryArtifact }: StoredRecord): boolean {
  const { editedAt } = recordOf(userNotes);
  if (!editedAt || !summaryArtifact) return false;
  const { generatedAt } = recordOf(summaryArtifact);
  if (generatedAt === undefined) return true;
  const edited = instantOf(editedAt);
  const generated = instantOf(generatedAt);
  return edited !== undefined && generated !== undefined && edited > generated;
}
