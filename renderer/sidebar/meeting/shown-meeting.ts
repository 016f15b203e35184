/** The meeting that the sidebar has a row for: from its first second until its notes are a session. */
import type { CoreStatus } from '../../../main/agents/daemon/core-status.ts';
import type { LiveMeeting } from '../../../main/live/live-meeting.ts';

export interface ShownMeeting {
  startedAt: string;
  paused: boolean;
  pausedMs?: number;
  pausedAt?: string;
  ended?: boolean;
}

type Live = Pick<
  LiveMeeting,
  'meetingId' | 'sessionId' | 'state' | 'startedAt' | 'paused' | 'pausedMs' | 'pausedAt'
>;
type MeetingStatus = CoreStatus['meeting'] | undefined;

export function shownMeeting(live: Live | null, status: MeetingStatus): ShownMeeting | undefined {
  const active = status?.active ?? undefined;
  if (!live) return active;
  const { startedAt, paused, pausedMs, pausedAt } = live;
  const ended = live.state === 'ended';
  if (!live.sessionId) return { startedAt, paused, pausedMs, pausedAt, ended };
  return active && !ended ? { ...active, paused, pausedMs, pausedAt } : active;
}

/** Whether notes can be started by hand: they still can while they are paused for a time. */
export function canStartMeetingNotes(status: MeetingStatus, pausedUntil: unknown): boolean {
  return status !== undefined && !status.active && (status.enabled || Boolean(pausedUntil));
}
