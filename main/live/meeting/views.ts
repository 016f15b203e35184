/** A meeting as its three audiences see it: the pages, the pill and panel, and its live session. */
import { flagOf, present } from '../../base/values/stored-values.ts';
import type { LiveMeeting, LivePanelLine, LivePanelUpdate } from '../live-meeting.ts';
import { type MeetingNotesRecord, revisionOf } from '../notes/notes-files.ts';
import type { LiveSessionView } from '../session/live-view.ts';
import { gaveUp, isNoticeDue, type LiveMeetingState } from './meeting-state.ts';
import { micSpansOf } from './mic-activity.ts';

/**
 * Counts lines before the partial is added, so an update can carry 41.
 */
const PANEL_LINES = 40;

/**
 * A meeting put off until afterwards has liveText false without counting as down, because gaveUp
 * leaves out a refusal that comes with `after`.
 */
export function snapshot(meeting: LiveMeetingState, notes: MeetingNotesRecord | undefined): LiveMeeting {
  const { active, state, paused, pausedMs, pausedAt, refused, unavailable, endedAt, sessionId } = meeting;
  return present({
    meetingId: active.meetingId,
    appName: active.appName,
    startedAt: active.startedAt,
    state,
    paused,
    pausedMs,
    pausedAt: pausedAt === undefined ? undefined : new Date(pausedAt).toISOString(),
    lines: meeting.lines.shown(),
    partial: meeting.grey.text(),
    notes: notes?.text ?? '',
    notesRev: revisionOf(notes),
    liveText: !refused && !unavailable && !gaveUp(meeting),
    liveTextUnavailable: unavailable,
    liveTextDown: flagOf(gaveUp(meeting)),
    endedAt,
    sessionId,
  });
}

export function panelOf(meeting: LiveMeetingState, shown: LiveMeeting): LivePanelUpdate {
  const { meetingId, partial, paused } = shown;
  const start = Date.parse(shown.startedAt);
  // Offsets become clock times in milliseconds: a start of 10:00:00 and a startMs of 5000 give
  // 10:00:05. An endMs of 4800 there would give 10:00:05 too, so no line ends before it starts.
  const lines: LivePanelLine[] = shown.lines.slice(-PANEL_LINES).map(({ id, who, text, startMs, endMs }) => ({
    id,
    speaker: who,
    text,
    startAt: start + startMs,
    endAt: start + Math.max(endMs, startMs),
  }));
  // The unfinished text goes last, without times, and under the same id in each update of a
  // meeting.
  if (partial && !paused)
    lines.push({ id: `${meetingId}:partial`, speaker: '', text: partial, partial: true });
  const liveText = liveTextOf(meeting);
  const hint = flagOf(liveText === 'on' && isNoticeDue(meeting));
  const { unavailable: language, switched } = meeting;
  return present({ meetingId, lines, liveText, language, switched, hint });
}

export function panelOff(meetingId: string): LivePanelUpdate {
  return { meetingId, lines: [], liveText: 'off' };
}

/**
 * The session gets the committed lines, without the sentences shown early. Microphone spans wait
 * for the end, as they still grow until then. A meeting is settled only once it is ending and no
 * link is open, closing or being opened, since each could still bring words.
 */
export function sessionView(meeting: LiveMeetingState, owner: string, shown: LiveMeeting): LiveSessionView {
  const { meetingId, appName, startedAt, paused, pausedAt, endedAt } = shown;
  const { transcript, ready, lost, refused, down } = meeting;
  return present({
    meetingId,
    owner,
    appName,
    startedAt,
    transcript,
    lines: meeting.lines.committed(),
    paused,
    pausedAt,
    liveText: liveTextOf(meeting),
    language: meeting.unavailable,
    endedAt,
    micSpans: endedAt === undefined ? undefined : micSpansOf(meeting.activity.spans),
    settled: meeting.ending && !meeting.link && meeting.closing.size === 0 && !meeting.opening,
    delivery: { ready, lost, refused, down },
  });
}

function liveTextOf(meeting: LiveMeetingState): LivePanelUpdate['liveText'] {
  // Must come before the check of `refused`: the back end's refusal is "unavailable", and only the
  // person's own choice gets through to "off". One failure before any connection was ready also
  // ends here, whatever the state says.
  if (meeting.unavailable || gaveUp(meeting)) return 'unavailable';
  if (meeting.refused) return 'off';
  return meeting.state === 'reconnecting' ? 'reconnecting' : 'on';
}
