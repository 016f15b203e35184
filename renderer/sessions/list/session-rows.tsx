import { type KeyboardEventHandler, type RefObject, useLayoutEffect, useMemo } from 'react';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import rowStyles from '../../kit/lists/rows.module.css';
import { useVirtualRows } from '../../kit/lists/use-virtual-rows.ts';
import type { MeetingFacts } from '../../kit/live/live-meeting.ts';
import { t } from '../../kit/translator.ts';
import { isCaption, PINNED_CAP, RECENT_CAP } from './listed-sessions.ts';
import styles from './session-list.module.css';
import { type RowActions, SessionRow } from './session-row.tsx';

const SESSION_ROW_ESTIMATE = 96;

interface SessionRowsProps {
  sessions: readonly LibrarySession[];
  /** The ids of the sessions, with the captions between them. */
  keys: readonly string[];
  /** Gets the element of the list. */
  listRef: RefObject<HTMLElement | null>;
  /** Gets what brings a row into sight. */
  revealRef: RefObject<(id: string) => void>;
  /** The meeting that is being noted, and its session. */
  live?: { meeting: MeetingFacts; sessionId: string };
  selected: ReadonlySet<string>;
  focusId?: string;
  selecting: boolean;
  /** What can be done with the selected ones lies over the end of the list. */
  several: boolean;
  actions: RowActions;
  onKeyDown: KeyboardEventHandler;
}

/** The rows in sight: they alone are drawn again while the list scrolls. */
export function SessionRows(props: SessionRowsProps) {
  const {
    sessions,
    keys,
    listRef,
    revealRef,
    live,
    selected,
    focusId,
    selecting,
    several,
    actions,
    onKeyDown,
  } = props;
  const rows = useVirtualRows({
    keys,
    estimate: SESSION_ROW_ESTIMATE,
    scroller: listRef,
    remember: 'sessions',
  });
  const { reveal } = rows;
  useLayoutEffect(() => {
    revealRef.current = (id) => {
      reveal(id);
      // Together with the caption over it.
      const above = keys[keys.indexOf(id) - 1];
      if (above !== undefined && isCaption(above)) reveal(above);
    };
  }, [revealRef, reveal, keys]);
  const byId = useMemo(() => new Map(sessions.map((session) => [session.id, session])), [sessions]);
  const captions = useMemo(() => [PINNED_CAP, RECENT_CAP].map((cap) => keys.indexOf(cap)), [keys]);
  return (
    <div
      ref={rows.attach}
      className={`${rowStyles.rows} ${styles.rows}`}
      role="listbox"
      aria-label={t('sessions.title')}
      aria-multiselectable
      tabIndex={0}
      data-selecting={selecting || undefined}
      data-several={several || undefined}
      onKeyDown={onKeyDown}
    >
      <div style={{ height: rows.before }} />
      {keys.slice(rows.start, rows.end).map((key, drawn) => {
        const session = byId.get(key);
        const place = rows.start + drawn;
        if (!session) {
          return (
            // A list box may hold nothing but its rows, which tell themselves that they are pinned.
            <div key={key} ref={rows.measure(key)} className={styles.caption} aria-hidden="true">
              {key === PINNED_CAP ? t('sessions.pinned') : t('sessions.recent')}
            </div>
          );
        }
        return (
          <SessionRow
            key={key}
            session={session}
            meeting={live?.sessionId === key ? live.meeting : undefined}
            place={place + 1 - captions.filter((cap) => cap >= 0 && cap < place).length}
            of={sessions.length}
            selected={selected.has(key)}
            current={key === focusId}
            picking={selecting}
            measure={rows.measure(key)}
            actions={actions}
          />
        );
      })}
      <div style={{ height: rows.after }} />
    </div>
  );
}
