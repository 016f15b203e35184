import { createContext, use } from 'react';
import { Dot, WorkingDot } from '../../kit/feedback/dot.tsx';
import { NeedsYouCount } from '../../kit/feedback/needs-you-count.tsx';
import { type ComputerPresence, conversationIndicator } from '../../kit/threads/conversation-rows.ts';
import { t } from '../../kit/translator.ts';
import { type SignalState, signalOf } from '../threads/signals.ts';
import type { ThreadEntry } from '../threads/thread-entries.ts';
import styles from './signal.module.css';

/** No more of the user's computers than rows need, so that their other news draws none. */
export const ComputersContext = createContext<readonly ComputerPresence[]>([]);

type Place = { place?: 'row' | 'summary' };

/** One mark, the most urgent. */
export function Signal({ needing, failing, unread, working, place = 'row' }: SignalState & Place) {
  switch (conversationIndicator({ needsYou: needing > 0, unread, working, onScreen: false })) {
    case 'needs_you':
      return (
        <NeedsYouCount
          count={needing}
          failed={failing}
          place={place}
          label={t('work.tray.needs', { count: needing })}
        />
      );
    case 'unread':
      return (
        <span className={styles.dot} role="img" aria-label={t('work.new-reply')}>
          <Dot tone="accent" />
        </span>
      );
    case 'working':
      return (
        <span className={styles.dot} role="img" aria-label={t('work.working')}>
          <WorkingDot />
        </span>
      );
    default:
      return null;
  }
}

interface GroupSignalProps extends Place {
  entries: readonly ThreadEntry[];
  /** In place of the entries' own count. */
  needing?: number;
}

export function GroupSignal({ entries, needing, place }: GroupSignalProps) {
  const state = signalOf(entries, use(ComputersContext));
  return <Signal {...state} {...(needing !== undefined && { needing, failing: false })} place={place} />;
}
