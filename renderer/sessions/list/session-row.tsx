import { type MouseEvent, memo, type ReactNode, type RefCallback } from 'react';
import { formatElapsed } from '../../../main/base/values/elapsed.ts';
import { plainText } from '../../../main/conversation/threads/preview-line.ts';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { meetingTitle } from '../../../main/live/session/meeting-title.ts';
import { formatDuration, formatListTime } from '../../kit/formats/time.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { type MeetingFacts, useOfLiveMeeting } from '../../kit/live/live-meeting.ts';
import { liveTitle } from '../../kit/live/live-title.ts';
import { whoLabel } from '../../kit/live/meeting-words.ts';
import { meetingLength } from '../../kit/live/unseen-speech.ts';
import { LiveRing } from '../../kit/marks/live-ring.tsx';
import { stripLevelMarkers } from '../../kit/notes/note-levels.ts';
import { useNow } from '../../kit/page/use-now.ts';
import { useToday } from '../../kit/page/use-today.ts';
import { ProcessingLine } from '../../kit/sessions/processing-line.tsx';
import { UNREAD } from '../../kit/sessions/session-names.ts';
import { t } from '../../kit/translator.ts';
import styles from './session-list.module.css';

export interface RowActions {
  click: (event: MouseEvent, id: string) => void;
  openMenu: (event: MouseEvent, id: string) => void;
}

interface SessionRowProps {
  session: LibrarySession;
  /** The meeting that is being noted, for its own row. */
  meeting?: MeetingFacts;
  selected: boolean;
  /** Its detail is shown. */
  current: boolean;
  /** Rows are being picked. */
  picking: boolean;
  /** Which of how many it is: not all are drawn. */
  place: number;
  of: number;
  measure: RefCallback<HTMLElement>;
  actions: RowActions;
}

/** Drawn again only when something of its own changes. */
export const SessionRow = memo(function SessionRow(props: SessionRowProps) {
  const { session, meeting, selected, current, picking, place, of, measure, actions } = props;
  const { id, createdAt, durationMillis, pinned, tags = [], processing } = session;
  const title = shownTitle(session, meeting);
  const isLive = meeting !== undefined || processing?.stage === 'live';
  const today = useToday();
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list takes the keys for all of its rows
    // biome-ignore lint/a11y/useFocusableInteractive: so does the focus
    <div
      ref={measure}
      className={styles.row}
      role="option"
      aria-selected={selected}
      aria-posinset={place}
      aria-setsize={of}
      data-row-id={id}
      data-current={current || undefined}
      onClick={(event) => actions.click(event, id)}
      onContextMenu={(event) => actions.openMenu(event, id)}
    >
      {picking && (
        <span className={styles.pick} data-checked={selected || undefined}>
          <Icon name={selected ? 'circleDone' : 'circle'} />
        </span>
      )}
      <div className={styles.top}>
        <strong title={title}>{title}</strong>
        {isLive && (
          <span className={styles.live}>
            <LiveRing still={meeting?.paused} />
            {meeting?.paused ? t('agents.paused') : t('processing.live.label')}
          </span>
        )}
      </div>
      {isLive ? meeting && <LastLine /> : <SecondLine session={session} />}
      <div className={styles.meta}>
        <span>{formatListTime(createdAt, today)}</span>
        {meeting ? <MeetingLength meeting={meeting} /> : <Meta>{formatDuration(durationMillis)}</Meta>}
        {pinned && (
          <span title={t('sessions.pinned')}>
            <Icon name="pin" />
          </span>
        )}
        {tags.map((tag) => (
          <span key={tag}>#{tag}</span>
        ))}
      </div>
    </div>
  );
});

/** Until somebody renames it, a running meeting is called the same here as on its page, in the window's language. */
function shownTitle({ title }: LibrarySession, meeting: MeetingFacts | undefined): string {
  const isOwn = meeting && title === meetingTitle(meeting.appName, meeting.startedAt);
  return isOwn ? liveTitle(meeting) : title;
}

function SecondLine({ session: { processing, summary } }: { session: LibrarySession }) {
  if (processing) {
    return (
      <div className={styles.second}>
        <ProcessingLine processing={processing} />
      </div>
    );
  }
  if (!summary) return null;
  // The list doesn't read who spoke in each session.
  return <div className={styles.second}>{plainText(UNREAD.text(stripLevelMarkers(summary)))}</div>;
}

/** What was said last in the meeting. */
export function LastLine() {
  const line = useOfLiveMeeting((live) => live.meeting?.lines.at(-1));
  if (!line) return null;
  // For its first moments a line may not know its speaker.
  return <div className={styles.second}>{line.who ? `${whoLabel(line.who)}: ${line.text}` : line.text}</div>;
}

/** How long the meeting has lasted. It is drawn by itself, since it changes every second. */
export function MeetingLength({ meeting }: { meeting: MeetingFacts }) {
  const isRunning = meeting.state === 'live' && !meeting.paused;
  return <span>{formatElapsed(meetingLength(meeting, useNow(isRunning)))}</span>;
}

function Meta({ children }: { children: ReactNode }) {
  return children ? <span>{children}</span> : null;
}
