/** The rows that end a list which is cut short. */
import type { ReactNode } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import type { ListCut } from '../threads/list-cuts.ts';
import styles from './more-rows.module.css';

interface Toggling {
  label: string;
  expanded: boolean;
  onToggle: () => void;
}

/** Ends a flat list that has more rows. While it is expanded, the way back stays in sight. */
export function MoreRow({ label, signal, expanded, onToggle }: Toggling & { signal?: ReactNode }) {
  return (
    <button
      type="button"
      className={`${styles.more} ${styles.sticks}`}
      aria-expanded={expanded}
      onClick={onToggle}
    >
      <span className={styles.words}>{expanded ? t('sidebar.show-less') : label}</span>
      {!expanded && signal}
    </button>
  );
}

interface TreeMoreRowProps extends Toggling {
  cut: ListCut<unknown>;
  /** It stands among a tree's threads. */
  sub?: boolean;
}

/** Ends a branch that has more rows. It says what the hidden ones hold, so that nothing waits unseen. */
export function TreeMoreRow({ cut: { needsYou, unread }, label, sub, expanded, onToggle }: TreeMoreRowProps) {
  const held = [
    needsYou > 0 && t('sidebar.more-needs-you', { count: needsYou }),
    unread > 0 && t('sidebar.more-unread', { count: unread }),
  ].filter(Boolean);
  return (
    <button
      type="button"
      className={styles.more}
      data-sub={sub || undefined}
      aria-expanded={expanded}
      onClick={onToggle}
    >
      <span className={styles.words}>
        <span>{expanded ? t('sidebar.show-less') : label}</span>
        {!expanded && held.length > 0 && <small>{held.join(' · ')}</small>}
      </span>
      {!expanded && <Icon name="chevronDown" />}
    </button>
  );
}
