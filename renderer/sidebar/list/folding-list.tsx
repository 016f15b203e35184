import type { ReactNode, RefObject } from 'react';
import { useExit } from '../../kit/look/motion.ts';
import { MoreRow } from '../blocks/more-rows.tsx';
import { ROW_STEP, Stack, Stretches } from '../blocks/stretches.tsx';
import { ThreadRow } from '../rows/thread-row.tsx';
import type { ThreadEntry } from '../threads/thread-entries.ts';
import styles from './folding-list.module.css';

const LIST_MS = 250;

export interface Expansion {
  expanded: boolean;
  toggle: () => void;
}

interface FoldingListProps extends Expansion {
  all: readonly ThreadEntry[];
  /** Those that stand there until it is expanded. */
  few: readonly ThreadEntry[];
  /** Of the whole list, and of the row that leads to it. */
  label: string;
  moreLabel: string;
  /** Of the rows that are left out. */
  signal?: ReactNode;
  /** Comes back into sight when a long list is folded from its far end. */
  header: RefObject<HTMLElement | null>;
}

/** A flat list of threads. Folded back, it shrinks over its rows before they go. */
export function FoldingList({
  all,
  few,
  label,
  moreLabel,
  signal,
  header,
  expanded,
  toggle,
}: FoldingListProps) {
  const drawsAll = useExit(expanded || undefined, LIST_MS).value;

  function flip() {
    toggle();
    if (expanded) requestAnimationFrame(() => header.current?.scrollIntoView({ block: 'nearest' }));
  }

  return (
    <div className={styles.list}>
      <div
        className={styles.rows}
        style={{ height: (expanded ? all : few).length * ROW_STEP }}
        {...(expanded && { role: 'group', 'aria-label': label })}
      >
        <Stack>
          <Stretches items={drawsAll ? all : few}>
            {(entry) => <ThreadRow key={entry.id} entry={entry} place="list" />}
          </Stretches>
        </Stack>
      </div>
      {(expanded || few.length < all.length) && (
        <MoreRow label={moreLabel} signal={signal} expanded={expanded} onToggle={flip} />
      )}
    </div>
  );
}
