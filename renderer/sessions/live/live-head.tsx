import { useRef } from 'react';
import { formatElapsed } from '../../../main/base/values/elapsed.ts';
import { instantOf } from '../../../main/base/values/instants.ts';
import { useApi } from '../../kit/api.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import { DetailActions } from '../../kit/detail-head/detail-actions.tsx';
import { Facts } from '../../kit/detail-head/facts.tsx';
import { ShareButton } from '../../kit/detail-head/share-button.tsx';
import { weekdayMonthDay } from '../../kit/formats/date-fields.ts';
import { type MeetingFacts, useOfLiveMeeting } from '../../kit/live/live-meeting.ts';
import { liveTitle } from '../../kit/live/live-title.ts';
import { clockAt } from '../../kit/live/meeting-words.ts';
import { meetingLength } from '../../kit/live/unseen-speech.ts';
import { LiveRing } from '../../kit/marks/live-ring.tsx';
import { useMenu } from '../../kit/menus/use-menu.ts';
import { useNow } from '../../kit/page/use-now.ts';
import { t } from '../../kit/translator.ts';
import { AskSession } from '../detail/ask-session.tsx';
import headStyles from '../detail/detail-head.module.css';
import styles from './live-meeting-view.module.css';
import type { LiveMeetingOpeners } from './live-openers.ts';

interface LiveToolbarProps extends LiveMeetingOpeners {
  meeting: MeetingFacts;
  /** The meeting's session, once it has one. */
  item?: AskItem;
}

/** What can be done with the meeting. */
export function LiveToolbar({ meeting, item, onAsk, onSendTo, onOpenSettings }: LiveToolbarProps) {
  const hasLines = useOfLiveMeeting((live) => Boolean(live.meeting?.lines.length));
  return (
    <Toolbar
      actions={
        <DetailActions
          specific={meeting.state !== 'ended' && <MeetingControls paused={meeting.paused} />}
          ask={
            <AskSession
              item={item}
              disabledReason={item && hasLines ? undefined : t('live-meeting.no-transcript')}
              onAsk={onAsk}
              onSendTo={onSendTo}
            />
          }
          share={<ShareButton disabledReason={t('live-meeting.share-after')} onClick={() => {}} />}
          more={<MoreOfMeeting onOpenSettings={onOpenSettings} />}
        />
      }
    >
      {null}
    </Toolbar>
  );
}

/** Which meeting it is, and how long it lasts. */
export function LiveHead({ meeting }: { meeting: MeetingFacts }) {
  const { startedAt, appName } = meeting;
  const started = instantOf(startedAt);
  return (
    <header className={`${headStyles.head} ${styles.head}`}>
      <h2>{liveTitle(meeting)}</h2>
      <Facts>
        {[
          started !== undefined && weekdayMonthDay(started),
          clockAt(startedAt, 0),
          <MeetingTimer key="timer" meeting={meeting} />,
          appName,
        ]}
      </Facts>
    </header>
  );
}

function MeetingControls({ paused }: { paused: boolean }) {
  const { liveMeeting } = useApi();
  const ignore = () => {};
  return (
    <>
      <IconButton
        icon={paused ? 'playSolid' : 'pauseSolid'}
        label={paused ? t('agents.resume') : t('agents.pause')}
        onClick={() => void liveMeeting.setPaused(!paused).catch(ignore)}
      />
      <IconButton
        icon="stopSolid"
        label={t('tray.end-meeting')}
        onClick={() => void liveMeeting.end().catch(ignore)}
      />
    </>
  );
}

/** How long the meeting has lasted. It is drawn by itself, since it changes every second. */
function MeetingTimer({ meeting }: { meeting: MeetingFacts }) {
  const { state, paused } = meeting;
  const isOver = state === 'ended';
  const time = formatElapsed(meetingLength(meeting, useNow(!isOver && !paused)));
  if (paused && !isOver) return <span>{t('live-meeting.paused-at', { time })}</span>;
  return (
    <span className={styles.timer}>
      {!isOver && <LiveRing />}
      {time}
    </span>
  );
}

function MoreOfMeeting({ onOpenSettings }: Pick<LiveMeetingOpeners, 'onOpenSettings'>) {
  const anchor = useRef<HTMLSpanElement>(null);
  const openMenu = useMenu();
  const items = [{ id: 'settings', label: t('live-meeting.settings') }];
  return (
    <span ref={anchor} className={styles.anchor}>
      <IconButton
        icon="menuDots"
        label={t('agent.more')}
        opens="menu"
        onClick={() => openMenu({ currentTarget: anchor.current }, items, () => onOpenSettings?.('meetings'))}
      />
    </span>
  );
}
