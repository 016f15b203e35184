/*
 * Lets the person move between live text and a transcript made after the meeting. The links and
 * the hint both end in choose, which turns a choice into a message to the bridge. Nothing is
 * changed here: what is offered follows from the update's switched and hint.
 */
import type { LivePanelUpdate } from '../../../main/live/live-meeting.ts';
import { bridge, t } from '../bridge.ts';
import { Disc } from '../controls/disc.tsx';
import { SmallButton } from '../controls/small-button.tsx';
import { TextLink } from '../controls/text-link.tsx';
import styles from './transcript.module.css';
import { useLive } from './use-reader.ts';

type Choice = 'settings' | 'useLiveText' | 'after' | 'alwaysAfter';

/** Between live text and the transcript after the meeting. */
export function choose(choice: Choice, meetingId: string): void {
  // The settings concern no single meeting, so no id goes with them. Both 'after' and
  // 'alwaysAfter' become useAfterMeeting, and just the latter sets always.
  if (choice === 'settings') bridge.act(choice);
  else if (choice === 'useLiveText') bridge.meeting({ type: choice, meetingId });
  else bridge.meeting({ type: 'useAfterMeeting', meetingId, always: choice === 'alwaysAfter' });
}

/**
 * Keyed by the value of switched: after switching for good the way on is the settings, after
 * switching for one meeting it is either to make that lasting or to go back.
 */
const LINKS = {
  always: [{ lead: 'meeting-panel.now-after', link: 'meeting-panel.change', choice: 'settings' }],
  meeting: [
    { lead: 'meeting-panel.always', link: 'meeting-panel.switch-after', choice: 'alwaysAfter' },
    { lead: 'meeting-panel.changed-mind', link: 'meeting-panel.back-live', choice: 'useLiveText' },
  ],
} as const;

/** The ways on, and back, for somebody who has turned live text off. */
export function SwitchedLinks({ update: { meetingId, switched } }: { update: LivePanelUpdate }) {
  if (!switched) return null;
  return LINKS[switched].map(({ lead, link, choice }) => (
    <p key={choice} className={styles.link}>
      {t(lead)}
      <TextLink text={t(link)} onClick={() => choose(choice, meetingId)} />
    </p>
  ));
}

/** People talk, and no words come. */
export function LanguageHint({ meetingId, className }: { meetingId: string; className: string | undefined }) {
  const update = useLive(meetingId);
  // Somebody who has already turned live text off needs no hint that no words come.
  if (!update?.hint || update.switched) return null;
  return (
    <div className={className}>
      <p>{t('meeting-panel.no-text')}</p>
      <SmallButton text="meeting-panel.use-after-transcript" does={() => choose('after', meetingId)} />
      <Disc
        icon="close"
        size={22}
        label={t('meeting-panel.dismiss')}
        onClick={() => bridge.meeting({ type: 'dismissLanguageHint', meetingId })}
      />
    </div>
  );
}
