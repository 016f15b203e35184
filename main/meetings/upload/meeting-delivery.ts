/** Everything around one attempt to upload a meeting: its row while it goes up, and who hears that it has arrived. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { WrongAccount } from '../../account/sign-in/sign-in-errors.ts';
import type { RecordFile } from '../../base/record-file.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import type { Library } from '../../library/library.ts';
import type { MeetingUploadRow } from '../../library/library-operations.ts';
import type { LiveEnd } from '../../live/session/live-end.ts';
import { meetingTitle, sessionDraft } from '../../live/session/meeting-title.ts';
import type { EndedMeeting, FinishedMeeting } from '../host/finished-meeting.ts';
import { endOf, sendEnd, withoutAudio } from './meeting-end.ts';
import { durationMillisOf } from './recording-file.ts';
import { type MeetingUpload, type UploadApi, uploadMeeting } from './upload-meeting.ts';

export interface MeetingDeliveryDeps {
  platform: string;
  apiFor: (owner: string) => UploadApi & Pick<QuarroApi, 'createLiveSession'>;
  account: () => Promise<string | undefined>;
  generation: () => number;
  progress: RecordFile<string>;
  library: Pick<Library, 'setUpload' | 'add'>;
  outbox: { removeRecords: (account: string, kind: string, ids: readonly string[]) => void };
  live: {
    finish: (meeting: EndedMeeting & { audio: { durationSeconds: number } }) => Promise<LiveEnd>;
    /** The meeting has this session now, and its live one needs no more care. */
    uploaded: (meetingId: string, sessionId: string) => void;
    discarded: (meetingId: string) => void;
  };
  notes: () => MeetingUpload['notes'];
  /** A sign-out waits for a meeting's End. */
  meetingEnds: { settled: (meetingId: string) => void };
  count: (event: 'meeting.recording_uploaded', properties: object, account: string) => void;
  /** Ticks the first meeting among the first steps. */
  tickStep: () => Promise<unknown>;
  /** Waits for its notes, to say when they are there. */
  expectNotes: (sessionId: string, meeting: FinishedMeeting) => void;
  /** The clock by which the library tells which of two readings of a session is the newer. */
  monotonic: () => number;
  log: (line: string, failure: unknown) => void;
}

const run = withoutWaiting('[meeting] could not follow an upload:');

export function createMeetingDelivery(deps: MeetingDeliveryDeps) {
  const { library, live, generation, log } = deps;

  /** Answers with a test of whether that sign-in still holds. */
  async function whileSignedIn(owner: string): Promise<() => boolean> {
    const begun = generation();
    const isMine = (await deps.account().catch(() => undefined)) === owner;
    return () => isMine && generation() === begun;
  }

  async function showRow(meeting: FinishedMeeting, owner: string, stage?: MeetingUploadRow['stage']) {
    if (!(await whileSignedIn(owner))()) return;
    const row = stage && {
      title: meetingTitle(meeting.appName ?? undefined, meeting.startedAt),
      startedAt: new Date(meeting.startedAt).toISOString(),
      durationMillis: durationMillisOf(meeting),
      stage,
    };
    await library
      .setUpload(meeting.meetingId, row)
      .catch((failure) => log('[meeting] could not show an upload:', failure));
  }

  async function upload(meeting: FinishedMeeting, owner: string): Promise<'deleted' | undefined> {
    const { meetingId } = meeting;
    const beganAt = deps.monotonic();
    const onEnded = () => deps.meetingEnds.settled(meetingId);
    const end = await live.finish(meeting).catch((failure) => {
      onEnded();
      throw failure;
    });
    const hasOwnRow = end === 'deleted' || end?.sessionId !== undefined;
    const show = async (stage?: MeetingUploadRow['stage']) => hasOwnRow || showRow(meeting, owner, stage);

    await show('uploading');
    const { platform, progress } = deps;
    const api = deps.apiFor(owner);
    const session = await uploadMeeting({
      api,
      platform,
      meeting,
      owner,
      progress,
      live: end,
      notes: deps.notes(),
      onEnded,
    })
      .catch(async (failure) => {
        await show(failure instanceof WrongAccount ? undefined : 'upload_failed');
        throw failure;
      })
      .finally(onEnded);
    run(() => deps.outbox.removeRecords(owner, 'local-meetings', [meetingId]));

    if (session === 'deleted') {
      live.discarded(meetingId);
      await show();
      run(() => progress.delete(meetingId));
      return session;
    }
    const duration_seconds = Math.round(meeting.audio.durationSeconds);
    deps.count('meeting.recording_uploaded', { session_id: session.id, duration_seconds }, owner);
    live.uploaded(meetingId, session.id);
    await show();
    await list(session, meeting, owner, beganAt);
    // Last of all: an application that ends before this line finds every step done, and uploads nothing twice.
    // Its failure is none of the upload's, whose next attempt would find no progress and begin anew.
    run(() => progress.delete(meetingId));
  }

  async function list(session: SessionRecord, meeting: FinishedMeeting, owner: string, beganAt: number) {
    const isStillMine = await whileSignedIn(owner);
    if (!isStillMine()) return;
    deps.tickStep().catch(() => undefined);
    await library
      .add(session, undefined, beganAt)
      .catch((failure) => log('[meeting] could not list an uploaded meeting:', failure));
    if (isStillMine()) deps.expectNotes(session.id, meeting);
  }

  /** What was heard and typed during a meeting outlives a recording that failed. */
  async function endWithoutAudio(meeting: EndedMeeting, owner: string): Promise<void> {
    const { meetingId } = meeting;
    try {
      const end = await live.finish({ ...meeting, audio: { durationSeconds: 0 } });
      if (end === 'deleted') return live.discarded(meetingId);
      if (!end) return;
      const api = deps.apiFor(owner);
      const notes = deps.notes();
      await end.flush().catch((failure) => (end.delivered ? Promise.reject(failure) : undefined));
      // Asked by the same key, the back end gives the session whose making it never answered.
      const sessionId =
        end.sessionId ?? (await api.createLiveSession(sessionDraft(deps.platform, end.status))).id;
      const last = { sessionId, body: endOf(end, notes.unsent(meetingId)) };
      let outcome = await sendEnd(api, last);
      if (outcome === 'unlinked') outcome = await sendEnd(api, withoutAudio(last));
      if (outcome === 'deleted') return live.discarded(meetingId);
      if (outcome === 'applied') notes.sent(meetingId, last.body.notes);
      await notes.send(meetingId, sessionId);
      live.uploaded(meetingId, sessionId);
    } finally {
      deps.meetingEnds.settled(meetingId);
    }
  }

  return { upload, endWithoutAudio };
}
