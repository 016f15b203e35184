/**
 * One attempt to bring a finished meeting to the back end: end its live session, upload its recording, make or adopt
 * the session that holds it, and ask for its transcription. It goes on from the last step that was saved. A meeting
 * that its owner deleted meanwhile is not made again, and what went up of it is removed.
 */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { isNotFound, isSessionGone } from '../../account/back-end/quarro-api-error.ts';
import type { RecordFile } from '../../base/record-file.ts';
import { recordOf } from '../../base/values/stored-values.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import type { LiveEnd, LiveSessionEnd } from '../../live/session/live-end.ts';
import { meetingDescription, meetingTitle, recordingKey } from '../../live/session/meeting-title.ts';
import type { SessionNotes } from '../../live/session/session-notes.ts';
import type { FinishedMeeting } from '../host/finished-meeting.ts';
import { endOf, type LinkedAudio, type MeetingEnd, sendEnd, takenOf, withoutAudio } from './meeting-end.ts';
import {
  createFileRecord,
  deleteRecording,
  durationMillisOf,
  type FileApi,
  putAudioBytes,
} from './recording-file.ts';
import { type KeptProgress, keptProgress } from './upload-progress.ts';

export type UploadApi = FileApi &
  Pick<
    QuarroApi,
    | 'writeLiveSession'
    | 'createRecordingSession'
    | 'getSession'
    | 'getSettingsExtras'
    | 'requestTranscription'
    | 'requestAutoTranscription'
  >;

export interface MeetingUpload {
  /** Bound to the owner. */
  api: UploadApi;
  platform: string;
  meeting: FinishedMeeting;
  owner: string;
  progress: RecordFile<string>;
  /**
   * Either 'deleted', or the end of a live session, or nothing when there is none to end. An end
   * without a sessionId gets its session only once the recording is up.
   */
  live: LiveEnd;
  notes: Pick<SessionNotes, 'unsent' | 'sent' | 'send'>;
  /** The back end has answered the End. */
  onEnded: () => void;
}

/**
 * The steps share state through saved and save: what one step saves, later ones read back from
 * saved, within this attempt as well as in the next.
 */
type Attempt = MeetingUpload & KeptProgress;

export async function uploadMeeting(upload: MeetingUpload): Promise<SessionRecord | 'deleted'> {
  const attempt = { ...upload, ...keptProgress(upload.progress, upload.meeting.meetingId) };
  const { live, saved, save } = attempt;

  if (live === 'deleted' && !saved.ended) save({ ended: 'deleted' });
  // An End that is saved already is not built again, so a repeated attempt sends the same body as
  // the one before.
  if (live !== 'deleted' && live?.sessionId && !saved.end) await prepareEnd(attempt, live, live.sessionId);
  if (saved.end && !saved.ended) await deliverEnd(attempt, saved.end);
  // This also covers an End that was answered in an earlier attempt. When the session is still to
  // be made, uploadRecording reports it instead.
  if (saved.ended) attempt.onEnded();
  if (saved.ended === 'deleted') return dropMeeting(attempt);

  const session = await uploadRecording(attempt).catch((failure) => unlessDeleted(attempt, failure));
  if (session !== 'deleted') {
    await attempt.notes.send(attempt.meeting.meetingId, session.id);
    return session;
  }
  // Saved before the files go: if their removal fails, the next attempt skips the upload and comes
  // straight back to dropMeeting.
  save({ ended: 'deleted' });
  return dropMeeting(attempt);
}

/** A live transcript that is whole needs no second one: its End only links the recording to it. */
async function prepareEnd(attempt: Attempt, live: LiveSessionEnd, sessionId: string): Promise<void> {
  const { meeting, notes, save } = attempt;
  // The End will say that the transcript was delivered, so what is still waiting goes first. If
  // that fails, no End has been saved and the next attempt starts here again.
  if (live.delivered) await live.flush();
  // Linking needs only the file's id, so the record is made now and the bytes follow after the
  // End. An undelivered transcript gets no link here; its recording goes through createSession.
  const audio = live.delivered ? linkTo(meeting, await fileIdOf(attempt)) : undefined;
  save({ end: { sessionId, body: endOf(live, notes.unsent(meeting.meetingId), audio) } });
}

async function deliverEnd({ api, meeting, notes, save }: Attempt, first: MeetingEnd): Promise<void> {
  let end = first;
  let outcome = await sendEnd(api, end);
  if (outcome === 'unlinked') {
    end = withoutAudio(first);
    // Saved before it is sent, so that an attempt cut off here repeats the End without the
    // recording and not the refused one.
    save({ end });
    outcome = await sendEnd(api, end);
  }
  if (outcome === 'over') {
    // From here on, end holds only what the session really took. Notes it did not take are missing
    // from it and so are not marked as sent below.
    end = await takenOf(api, end);
    outcome = 'applied';
  }
  if (outcome === 'applied') notes.sent(meeting.meetingId, end.body.notes);
  // A second 'unlinked' is kept as 'refused'. Any outcome saved here stops uploadMeeting from
  // sending this End again.
  save({ end, ended: outcome === 'unlinked' ? 'refused' : outcome });
}

async function uploadRecording(attempt: Attempt): Promise<SessionRecord | 'deleted'> {
  const { api, live, saved, save } = attempt;
  // The End has linked the recording already, so only its bytes may be lacking: no session is made
  // and no transcription is asked for.
  if (saved.ended === 'applied' && saved.end?.body.audio) {
    if (!saved.audioId) await putBytes(attempt, saved.end.body.audio.audioId);
    return api.getSession(saved.end.sessionId);
  }

  // A saved audioId means that the bytes are up, while a fileId alone means only that the record
  // exists.
  const audioId = saved.audioId ?? (await putBytes(attempt, await fileIdOf(attempt)));
  const session = saved.session ?? (await createSession(attempt, audioId));
  // No End is saved at this point only if the live session never had an id. Its End goes to the
  // session just made and, for want of that id, carries the meeting's status too.
  if (live && live !== 'deleted' && !saved.end) {
    const notes = attempt.notes.unsent(attempt.meeting.meetingId);
    const end = { sessionId: session.id, body: endOf(live, notes) };
    save({ end });
    await deliverEnd(attempt, end);
    attempt.onEnded();
    if (saved.ended === 'deleted') return 'deleted';
  }
  // Read before the flag is set. If an earlier attempt may have asked already, the session is
  // fetched anew, because the saved copy can't show a transcription begun since.
  const mayBeAsked = saved.transcribing;
  save({ transcribing: true });
  return transcribeMeeting(api, mayBeAsked ? await api.getSession(session.id) : session, audioId);
}

async function fileIdOf({ api, meeting, owner, saved, save }: Attempt): Promise<string> {
  if (saved.fileId) return saved.fileId;
  const fileId = await createFileRecord(api, meeting, owner);
  save({ fileId });
  return fileId;
}

async function putBytes({ api, meeting, save }: Attempt, audioId: string): Promise<string> {
  await putAudioBytes(api, audioId, meeting.audio.file);
  // Saved only once the upload has succeeded; a failure before this line makes the next attempt
  // send all the bytes again.
  save({ audioId });
  return audioId;
}

async function createSession(attempt: Attempt, audioId: string): Promise<SessionRecord> {
  const { api, meeting, saved } = attempt;
  // The key depends on the meeting alone, so a repeated request carries the same one. Once an End
  // is saved a session existed before, and adoptOnly asks for that one instead of a new one.
  const session = await api.createRecordingSession({
    title: meetingTitle(meeting.appName ?? undefined, meeting.startedAt),
    description: meetingDescription(attempt.platform),
    ...linkTo(meeting, audioId),
    idempotencyKey: recordingKey(meeting.meetingId),
    ...(saved.end && { adoptOnly: true }),
  });
  attempt.save({ session });
  return session;
}

function linkTo(meeting: FinishedMeeting, audioId: string): LinkedAudio {
  return { audioId, startTime: meeting.startedAt, durationMillis: durationMillisOf(meeting) };
}

async function transcribeMeeting(api: UploadApi, session: SessionRecord, audioId: string) {
  const profile = recordOf(session.state?.audioProfiles)[audioId];
  // A profile with any status but 'pending' needs no request. A missing or pending one goes on
  // below.
  if (profile && recordOf(profile).status !== 'pending') return session;

  const { aiDataSharingConsent, language } = await api.getSettingsExtras();
  // Only a literal true counts as consent; a missing or malformed setting takes the other request.
  if (recordOf(aiDataSharingConsent).granted !== true) {
    await api.requestAutoTranscription(session.id, audioId);
    return session;
  }
  const locale = (typeof language === 'string' && language) || 'auto';
  const answer = await api.requestTranscription(session.id, audioId, locale, true);
  // The session in hand predates a transcription that was already there, so it is read again.
  return answer?.alreadyTranscribed ? api.getSession(session.id) : session;
}

/** A deleted session takes its files along, and a step fails on them in all sorts of ways: the End tells. */
async function unlessDeleted({ api, saved, save }: Attempt, failure: unknown): Promise<'deleted'> {
  const { end, session } = saved;
  if ((end || session) && isSessionGone(failure)) return 'deleted';
  // The saved End is sent once more just to learn whether the session still exists. If this fails
  // too, the answer is undefined and the first failure is the one thrown.
  if (end && (await sendEnd(api, end).catch(() => undefined)) === 'deleted') return 'deleted';
  // Only the file is gone, which still waited for its bytes: the next attempt makes another.
  if (!saved.audioId && isNotFound(failure)) save({ fileId: undefined, end: end && withoutAudio(end) });
  throw failure;
}

async function dropMeeting({ api, saved }: Attempt): Promise<'deleted'> {
  // Both ids are the same once the bytes are up, and either may be missing. A failure here rejects
  // the attempt, with the deletion already saved.
  await deleteRecording(api, [saved.fileId, saved.audioId]);
  return 'deleted';
}
