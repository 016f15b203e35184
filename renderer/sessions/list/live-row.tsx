import type { Processing } from '../../../main/library/records/library-session.ts';
import { formatListTime } from '../../kit/formats/time.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import type { MeetingFacts } from '../../kit/live/live-meeting.ts';
import { liveTitle } from '../../kit/live/live-title.ts';
import { LiveRing } from '../../kit/marks/live-ring.tsx';
import { type Elsewhere, openElsewhere } from '../../kit/platform.ts';
import { ProcessingLine } from '../../kit/sessions/processing-line.tsx';
import { t } from '../../kit/translator.ts';
import styles from './session-list.module.css';
import { LastLine, MeetingLength } from './session-row.tsx';

interface LiveRowProps {
  meeting: MeetingFacts;
  failure?: Processing;
  current: boolean;
  onOpen: (how?: Elsewhere) => void;
}

/** A meeting that has no session yet. It stands above the list, and takes no part in what is selected there. */
export function LiveRow({ meeting, failure, current, onOpen }: LiveRowProps) {
  const title = liveTitle(meeting);
  return (
    <button
      type="button"
      className={`${styles.row} ${styles.alone}`}
      aria-current={current || undefined}
      onClick={(event) => onOpen(openElsewhere(event))}
    >
      <span className={styles.top}>
        <strong title={title}>{title}</strong>
        <LiveStatus meeting={meeting} failure={failure} />
      </span>
      <LastLine />
      <span className={styles.meta}>
        <Icon name="createdAt" />
        <span>{formatListTime(meeting.startedAt)}</span>
      </span>
    </button>
  );
}

function LiveStatus({ meeting, failure }: Pick<LiveRowProps, 'meeting' | 'failure'>) {
  const isOver = meeting.state === 'ended';
  if (isOver && failure) return <ProcessingLine processing={failure} />;
  return (
    <span className={styles.live}>
      <LiveRing still={isOver || meeting.paused} />
      {isOver ? (
        t('sessions.writing-notes')
      ) : (
        <>
          {meeting.paused ? t('agents.paused') : t('sessions.listening')} ·
          <MeetingLength meeting={meeting} />
        </>
      )}
    </span>
  );
}
