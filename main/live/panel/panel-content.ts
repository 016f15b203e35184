/**
 * What the panel shows, kept for a page that loads later. Between a meeting and its ending the panel is hidden for a
 * moment, or asks whether a short one was a mistake: the meeting's length and its last lines outlast that, so that the
 * ending can show them.
 */
import type { Now } from '../../base/schedule.ts';
import type { LivePanelUpdate } from '../live-meeting.ts';
import { type PanelMeeting, type PanelNotes, type PanelState, runningSeconds } from './panel-messages.ts';

export interface PanelContent {
  state: PanelState;
  live?: LivePanelUpdate;
  notes?: PanelNotes;
  stopped?: Pick<PanelMeeting, 'meetingId' | 'app' | 'seconds'>;
}

export function contentAfter(content: PanelContent, state: PanelState, now: Now): PanelContent {
  if (state.kind === 'meeting') return { ...content, state };
  const { state: last, live } = content;
  const stopped =
    last.kind === 'meeting'
      ? { meetingId: last.meetingId, app: last.app, seconds: runningSeconds(last, now()) }
      : content.stopped;

  if (state.kind !== 'ending') {
    const keepsLive = isBeforeEnding(state) && (last.kind === 'meeting' || isBeforeEnding(last));
    return { state, stopped, live: keepsLive ? live : undefined };
  }
  const followsIt = stopped?.meetingId === state.meetingId;
  return {
    state: followsIt ? { ...state, meeting: { app: stopped.app, seconds: stopped.seconds } } : state,
    stopped,
    live: live?.meetingId === state.meetingId ? live : undefined,
  };
}

function isBeforeEnding({ kind }: PanelState): boolean {
  return kind === 'hidden' || kind === 'mistake';
}
