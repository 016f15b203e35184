/** Which sessions the list shows, and where its captions stand. The order is the core's. */
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { LIVE_MEETING_ID } from '../../../main/live/live-page.ts';
import type { MeetingFacts } from '../../kit/live/live-meeting.ts';
import { isLocalUpload, uploadRowId } from '../../kit/sessions/local-upload.ts';
import { hasTag } from '../../kit/tags/tags.ts';
import { endedHere } from '../live/meeting-session.ts';

/** Two rows that are no sessions. */
export const PINNED_CAP = 'cap:pinned';
export const RECENT_CAP = 'cap:recent';
export const isCaption = (key: string) => key === PINNED_CAP || key === RECENT_CAP;

/** Neither a recording that goes up nor the meeting under way can be changed or sent anywhere. */
export function isSession(id: string): boolean {
  return id !== LIVE_MEETING_ID && !isLocalUpload(id);
}

/** Where somebody goes on who was at a session that is deleted: at the next one that stays, or else the last before. */
export function besideDeleted(
  order: readonly string[],
  gone: readonly string[],
  shown: string | undefined,
): string | undefined {
  if (shown === undefined || !gone.includes(shown)) return;
  const place = order.indexOf(shown);
  const stays = (id: string) => isSession(id) && !gone.includes(id);
  return order.slice(place + 1).find(stays) ?? order.slice(0, Math.max(0, place)).findLast(stays);
}

/** The list's sessions, without the upload of the last meeting, which has a row of its own, or its session's. */
export function listedSessions<Session extends LibrarySession>(
  sessions: readonly Session[],
  meeting: Pick<MeetingFacts, 'meetingId' | 'state' | 'liveText' | 'sessionId'> | undefined,
  uploadHasFailed: boolean,
): readonly Session[] {
  if (!meeting) return sessions;
  const uploadId = uploadRowId(meeting.meetingId);
  const ended = uploadHasFailed ? undefined : meeting;
  return sessions.filter(({ id }) => id !== uploadId).map((session) => endedHere(session, ended));
}

interface Filter {
  hidesNoSpeech: boolean;
  tag?: string;
}

export function shownSessions<Session extends LibrarySession>(
  sessions: readonly Session[],
  { hidesNoSpeech, tag }: Filter,
): readonly Session[] {
  if (!hidesNoSpeech && tag === undefined) return sessions;
  return sessions.filter((session) => !(hidesNoSpeech && session.noSpeech) && hasTag(session, tag));
}

/** The ids of the rows, with a caption over the pinned ones and over those below them, where there are any. */
export function withCaptions(sessions: readonly LibrarySession[]): readonly string[] {
  const ids = sessions.map(({ id }) => id);
  const pinned = sessions.findIndex((session) => session.pinned);
  if (pinned < 0) return ids;
  const recent = sessions.findIndex((session, place) => place > pinned && !session.pinned);
  const end = recent < 0 ? ids.length : recent;
  return [
    ...ids.slice(0, pinned),
    PINNED_CAP,
    ...ids.slice(pinned, end),
    ...(recent < 0 ? [] : [RECENT_CAP, ...ids.slice(end)]),
  ];
}
