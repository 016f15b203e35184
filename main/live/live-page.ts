import type { Route } from '../shell/windows/window-tabs.ts';
import type { LiveMeeting } from './live-meeting.ts';

/** What stands for the live meeting in the list of sessions, whether it has a session or not. */
export const LIVE_MEETING_ID = 'live-meeting';

/** Whether a window on this route shows the meeting, so that the floating panel can stay out of the way. */
export function showsLiveMeeting(route: Route | undefined, meeting: LiveMeeting | null): boolean {
  if (route?.section !== 'sessions' || route.selectedId === undefined) return false;
  if (route.selectedId === LIVE_MEETING_ID) return true;
  return meeting?.state !== 'ended' && meeting?.sessionId === route.selectedId;
}
