import { useMemo } from 'react';
import { useOfLiveMeeting } from '../../kit/live/live-meeting.ts';
import { type LiveSession, liveSessionOf } from './meeting-session.ts';

/** The meeting under way, once it has a session. */
export function useLiveSession(): LiveSession | undefined {
  const meetingId = useOfLiveMeeting(({ meeting }) => liveSessionOf(meeting)?.meetingId);
  const sessionId = useOfLiveMeeting(({ meeting }) => liveSessionOf(meeting)?.sessionId);
  return useMemo(
    () => (meetingId !== undefined && sessionId !== undefined ? { meetingId, sessionId } : undefined),
    [meetingId, sessionId],
  );
}
