/** A meeting in a few words: for the pill's tooltip and its name, and for the open panel's title. */
import type { Translate } from '../../../catalogs/translator.ts';
import { formatElapsed } from '../../../main/base/values/elapsed.ts';
import type { LivePanelUpdate } from '../../../main/live/live-meeting.ts';
import { speakerLabel } from '../../../main/live/notes-merge.ts';
import {
  activeSourceWarning,
  type PanelMeeting,
  type PanelTooltip,
  runningSeconds,
  type SourceWarning,
} from '../../../main/live/panel/panel-messages.ts';
import { unavailableLine } from '../transcript/live-text.ts';

/**
 * Takes seconds, while formatElapsed is given milliseconds.
 */
export const clock = (seconds: number) => formatElapsed(seconds * 1000);

export function sourceWarningCopy({ source }: SourceWarning, t: Translate): string {
  return t(`meeting-panel.source-${source}`);
}

/**
 * The seconds are passed in apart from the meeting, so that runningTitle can give a later time
 * than the state was sent with.
 */
export function meetingTitle({ app, seconds }: Pick<PanelMeeting, 'app' | 'seconds'>, t: Translate): string {
  return `${app ?? t('meeting-helper.meeting')} · ${clock(seconds)}`;
}

export function runningTitle(meeting: PanelMeeting, t: Translate, now: number): string {
  // Worked out from now, so the title moves on between two states. The paused wording gets the
  // time but not the app.
  const seconds = runningSeconds(meeting, now);
  return meeting.paused
    ? t('meeting-helper.paused-tooltip', { time: clock(seconds) })
    : meetingTitle({ app: meeting.app, seconds }, t);
}

export function pillTooltip(
  meeting: PanelMeeting,
  update: LivePanelUpdate | undefined,
  t: Translate,
  now: number,
): PanelTooltip {
  const title = runningTitle(meeting, t, now);
  // A source warning goes before anything about live text, even before the newest words.
  const warning = activeSourceWarning(meeting);
  if (warning) return { title, line: sourceWarningCopy(warning, t) };
  // The update may still be of another meeting, whose words mustn't appear under this title.
  if (update?.meetingId !== meeting.meetingId) return { title };
  switch (update.liveText) {
    case 'off':
      return { title };
    case 'reconnecting':
      return { title, line: t('live-meeting.reconnecting'), reconnecting: true };
    case 'unavailable':
      return { title, line: unavailableLine(update, t) };
    case 'on':
      return { title, ...newestWords(update, meeting, t) };
  }
}

function newestWords({ lines }: LivePanelUpdate, { paused }: PanelMeeting, t: Translate) {
  // While running, an unfinished line wins: with "Hello" final and "how are" partial, the tooltip
  // shows "how are", marked as in progress. When paused it shows "Hello". Without any line the
  // result is empty, and the title stands alone.
  const heard = paused ? undefined : lines.findLast(({ partial }) => partial);
  const newest = heard ?? lines.findLast(({ partial }) => !partial);
  if (!newest) return {};
  const line = newest.speaker ? `${speakerLabel(newest.speaker, t)}: ${newest.text}` : newest.text;
  return heard ? { line, inProgress: true } : { line };
}

export function pillName(meeting: PanelMeeting, t: Translate): string {
  const { app, paused } = meeting;
  // The same precedence as in the tooltip: warning, then pause, then app. No time is in it, so the
  // button's name doesn't change with every second.
  const warning = activeSourceWarning(meeting);
  if (warning) return sourceWarningCopy(warning, t);
  if (paused) return t('meeting-panel.paused');
  return app ? t('meeting-panel.taking-notes-app', { app }) : t('meeting-panel.taking-notes');
}
