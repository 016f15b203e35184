/** What the panel says about live text itself, where there is none or it is on its way. */
import type { Translate } from '../../../catalogs/translator.ts';
import type { LivePanelUpdate } from '../../../main/live/live-meeting.ts';
import type { PauseMark } from './reader.ts';

export function liveTextLine(
  update: LivePanelUpdate | undefined,
  pauses: readonly PauseMark[],
  t: Translate,
): string | undefined {
  // No update has come yet for this meeting.
  if (!update) return t('meeting-panel.preparing-notes');
  const { liveText, lines, switched } = update;
  // A pause mark already fills the empty transcript, so "listening" isn't said beside it. This has
  // to come before the other cases, which would give a line.
  if (liveText === 'on' && lines.length === 0 && pauses.length > 0) return undefined;
  // A person's own switch explains the missing text better than the state of live text does, so it
  // is asked first.
  if (switched) return t('meeting-panel.switched');
  switch (liveText) {
    case 'on':
      return lines.length === 0 ? t('live-meeting.listening') : undefined;
    case 'off':
      return t('meeting-panel.text-off');
    case 'reconnecting':
      return t('live-meeting.reconnecting');
    case 'unavailable':
      return unavailableLine(update, t);
  }
}

export function unavailableLine({ language }: LivePanelUpdate, t: Translate): string {
  // Names the language if the update has one, and otherwise speaks of live text as a whole.
  return language ? t('live-meeting.text-unavailable', { language }) : t('live-meeting.text-down');
}

export function offersUseAfter(update: LivePanelUpdate | undefined): boolean {
  // Without an update both comparisons fail, and nothing is offered.
  return !update?.switched && (update?.liveText === 'on' || update?.liveText === 'reconnecting');
}
