import { useRecordings } from '../../kit/data/library-lists.ts';
import { useOfLiveMeeting } from '../../kit/live/live-meeting.ts';
import { t } from '../../kit/translator.ts';
import { useSessionCommands } from '../commands/use-session-commands.tsx';
import { useLiveSession } from '../live/use-live-session.ts';
import styles from './session-detail.module.css';
import { SessionDetailPane } from './session-detail-pane.tsx';
import type { Beside, DetailEdge, SessionOpeners } from './session-openers.ts';

interface SessionPaneProps extends SessionOpeners {
  sessionId: string;
  edge?: DetailEdge;
  beside?: Beside;
}

const NO_TAGS: readonly string[] = [];

/** A session beside something else, or alone where there is no room. */
export function SessionPane({ sessionId, edge, beside, ...openers }: SessionPaneProps) {
  const { data } = useRecordings();
  const row = data?.find(({ id }) => id === sessionId);
  const meeting = useOfLiveMeeting((live) => live.facts) ?? undefined;
  const commands = useSessionCommands({ ...openers, all: data, liveMeeting: useLiveSession() });
  return (
    <aside className={styles.detail} aria-label={row?.title || t('sessions.session')}>
      <SessionDetailPane
        key={sessionId}
        sessionId={sessionId}
        meeting={meeting}
        tags={row?.tags ?? NO_TAGS}
        pinned={row?.pinned === true}
        commands={commands}
        onAsk={openers.onAsk}
        onSendTo={openers.onSendTo}
        beside={beside}
        edge={edge}
      />
      {commands.ui}
    </aside>
  );
}
