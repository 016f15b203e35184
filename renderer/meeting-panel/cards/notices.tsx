/*
 * Draws the rows for a meeting started by mistake, one that is ending, and another call found
 * beside the meeting. The rows keep no state and don't hide themselves: their crosses send an
 * action over the bridge, and a row goes once its parent is given a state without it.
 */
import type { PanelAction, PanelEnding, PanelMeeting } from '../../../main/live/panel/panel-messages.ts';
import { Dot, WorkingDot } from '../../kit/feedback/dot.tsx';
import { bridge, t } from '../bridge.ts';
import { Disc } from '../controls/disc.tsx';
import { SmallButton } from '../controls/small-button.tsx';
import { CardWords } from './card-words.tsx';
import styles from './cards.module.css';

/**
 * Discarding is a message that names the meeting, whereas the cross sends a plain action without
 * an id.
 */
export function MistakeCard({ meetingId }: { meetingId: string }) {
  return (
    <div className={styles.row}>
      <CardWords
        title={t('meeting-panel.started-by-mistake')}
        detail={t('meeting-panel.started-by-mistake-detail')}
      />
      <SmallButton text="meeting-panel.discard" does={() => bridge.meeting({ type: 'discard', meetingId })} />
      <SmallButton kind="primary" text="meeting-panel.keep" does="keep" />
      <Close size={26} action="close" />
    </div>
  );
}

/**
 * ready changes only the dot and the words; the button to open is there while the notes are still
 * being written, too.
 */
export function EndingCard({ ending }: { ending: PanelEnding }) {
  return (
    <div className={styles.row}>
      <span className={styles.status}>{ending.ready ? <Dot tone="success" /> : <WorkingDot />}</span>
      <CardWords title={endingWords(ending)} />
      <SmallButton kind="primary" text="meeting-panel.open" does="open" />
      <Close size={22} action="close" />
    </div>
  );
}

export function endingWords({ ready }: PanelEnding): string {
  return t(ready ? 'meeting-panel.notes-ready' : 'live-meeting.writing-notes');
}

interface OtherCallProps {
  call: NonNullable<PanelMeeting['otherCall']>;
  /** It is a card of its own, or a row of the open panel. */
  className: string | undefined;
}

/**
 * included only picks the sentence, and the offer to separate the call stands either way. The
 * cross sends dismissOtherCall rather than close, as the meeting itself goes on.
 */
export function OtherCall({ call: { app, included }, className }: OtherCallProps) {
  const detail = included ? 'meeting-panel.other-call-included' : 'meeting-panel.other-call-left-out';
  return (
    <div className={className}>
      <CardWords title={t('meeting-panel.other-call-title', { app })} detail={t(detail, { app })} />
      <SmallButton kind="primary" text="meeting-panel.other-call-separate" does="separateOtherCall" />
      <Close size={26} action="dismissOtherCall" />
    </div>
  );
}

/**
 * The cross looks alike on each row, so action alone tells what it puts away.
 */
export function Close({ size, action }: { size: 22 | 26; action: PanelAction }) {
  return (
    <Disc icon="close" size={size} label={t('meeting-panel.close')} onClick={() => bridge.act(action)} />
  );
}
