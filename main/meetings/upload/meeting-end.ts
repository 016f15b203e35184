/** The End: the last write of a meeting's live session, which says that it is over and may link its recording. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { isSessionGone, isStatus, refusalCode } from '../../account/back-end/quarro-api-error.ts';
import { instantOf } from '../../base/values/instants.ts';
import { present, recordOf } from '../../base/values/stored-values.ts';
import type { LiveSessionEnd } from '../../live/session/live-end.ts';
import type { LiveStatus } from '../../live/session/live-view.ts';
import type { LiveNotes } from '../../live/session/session-notes.ts';

export interface LinkedAudio {
  audioId: string;
  /** Milliseconds. */
  startTime: number;
  durationMillis: number;
}

export interface MeetingEnd {
  sessionId: string;
  body: {
    live: Partial<LiveStatus> & Pick<LiveSessionEnd, 'endedAt' | 'delivered' | 'micSpans'>;
    notes?: LiveNotes;
    audio?: LinkedAudio;
  };
}

/**
 * "unlinked": the back end would not take the recording with it. "over": the session has ended already. Either an earlier
 * End arrived and only its answer was lost, or the back end gave up a meeting that it hadn't heard of for long.
 */
export type EndOutcome = 'applied' | 'over' | 'unlinked' | 'deleted' | 'refused';

/** A session that was made only for the End has not heard the meeting's status yet. */
export function endOf(live: LiveSessionEnd, notes?: LiveNotes, audio?: LinkedAudio): MeetingEnd['body'] {
  const { sessionId, status, endedAt, delivered, micSpans } = live;
  return present({
    live: present({ ...(!sessionId && status), endedAt, delivered, micSpans }),
    notes,
    audio,
  });
}

/** The same End for a recording that has to be transcribed after all. */
export function withoutAudio({ sessionId, body: { audio, ...body } }: MeetingEnd): MeetingEnd {
  return { sessionId, body: { ...body, live: { ...body.live, delivered: false } } };
}

export async function sendEnd(
  api: Pick<QuarroApi, 'writeLiveSession'>,
  { sessionId, body }: MeetingEnd,
): Promise<EndOutcome> {
  try {
    await api.writeLiveSession(sessionId, body);
    return 'applied';
  } catch (failure) {
    if (refusalCode(failure) === 'AUDIO_NOT_LINKED') return 'unlinked';
    if (isStatus(failure, 409)) return 'over';
    if (isSessionGone(failure)) return 'deleted';
    if (isStatus(failure, 400, 403, 404)) return 'refused';
    throw failure;
  }
}

/** What its session, which was over before, has of an End: all of one whose answer was lost. */
export async function takenOf(api: Pick<QuarroApi, 'getSession'>, end: MeetingEnd): Promise<MeetingEnd> {
  const { state } = await api.getSession(end.sessionId);
  const { audio, live } = end.body;
  if (instantOf(recordOf(state?.live).endedAt) === instantOf(live.endedAt)) return end;
  const isLinked = !audio || audio.audioId in recordOf(state?.audioProfiles);
  const { sessionId, body } = isLinked ? end : withoutAudio(end);
  const { notes: _untaken, ...taken } = body;
  return { sessionId, body: taken };
}
