import { useMemo, useState } from 'react';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { useRecordings } from '../../kit/data/library-lists.ts';
import { useOfLiveMeeting } from '../../kit/live/live-meeting.ts';
import { useHideNoSpeech } from '../../kit/page/preferences.ts';
import { uploadFailureOf } from '../../kit/sessions/local-upload.ts';
import { hasTag, tagsOf } from '../../kit/tags/tags.ts';
import { useLiveSession } from '../live/use-live-session.ts';
import { listedSessions, shownSessions, withCaptions } from './listed-sessions.ts';

const NO_SESSIONS: readonly LibrarySession[] = [];

export type SessionList = ReturnType<typeof useSessionList>;

/** What the list holds, and what the user has narrowed it to. */
export function useSessionList() {
  const read = useRecordings();
  const recordings = read.data ?? NO_SESSIONS;

  const meeting = useOfLiveMeeting((live) => live.facts) ?? undefined;
  const liveSession = useLiveSession();
  const failure = meeting && uploadFailureOf(recordings, meeting.meetingId);
  const hasFailed = failure !== undefined;

  const all = useMemo(() => listedSessions(recordings, meeting, hasFailed), [recordings, meeting, hasFailed]);
  const tags = useMemo(() => tagsOf(all), [all]);

  const [hidesNoSpeech, hideNoSpeech] = useHideNoSpeech();
  const [chosenTag, setTag] = useState<string>();
  // Its last session may have lost it.
  const tag = hasTag({ tags }, chosenTag) ? chosenTag : undefined;
  const shown = useMemo(() => shownSessions(all, { hidesNoSpeech, tag }), [all, hidesNoSpeech, tag]);
  const keys = useMemo(() => withCaptions(shown), [shown]);

  return {
    read,
    /** Every row, and those that are shown. */
    all,
    shown,
    /** The ids of these, with the captions between them. */
    keys,
    tags,
    tag,
    setTag,
    hidesNoSpeech,
    hideNoSpeech,
    /** The meeting that is being noted, or the last one. */
    meeting,
    /** The same, while it has no session to be listed as. */
    meetingAlone: meeting?.sessionId ? undefined : meeting,
    liveSession,
    /** Its upload failed. */
    failure,
  };
}
