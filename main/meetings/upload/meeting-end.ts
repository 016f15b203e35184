/** The End: the last write of a meeting's live session, which says that it is over and may link its recording. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { isSessionGone, isStatus, refusalCode } from '../../account/back-end/quarro-api-error.ts';
import { present } from '../../base/values/stored-values.ts';
import type { LiveSessionEnd } from '../../live/session/live-end.ts';
import type { LiveStatus } from '../../live/session/live-view.ts';

export interface LinkedAudio {
  audioId: string;
  /** Milliseconds. */
  startTime: number;
  durationMillis: number;
}

export interface MeetingEnd {
  sessionId: string;
  body: Pick<LiveSessionEnd, 'notes'> & {
    live: Partial<LiveStatus> & Pick<LiveSessionEnd, 'endedAt' | 'delivered' | 'micSpans'>;
    audio?: LinkedAudio;
  };
}

/** "unlinked": the back end would not take the recording with it. */
export type EndOutcome = 'applied' | 'unlinked' | 'deleted' | 'refused';

/** A session that was made only for the End has not heard the meeting's status yet. */
export function endOf(live: LiveSessionEnd, audio?: LinkedAudio): MeetingEnd['body'] {
  const { sessionId, status, endedAt, delivered, micSpans, notes } = live;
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
    // It has ended already: an earlier End arrived, and only its answer was lost.
    if (isStatus(failure, 409)) return 'applied';
    if (isSessionGone(failure)) return 'deleted';
    if (isStatus(failure, 400, 403, 404)) return 'refused';
    throw failure;
  }
}
