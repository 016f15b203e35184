import type { ReactNode } from 'react';
import styles from './detail-actions.module.css';

interface DetailActionsProps {
  /** What only this kind of item offers. */
  specific?: ReactNode;
  ask?: ReactNode;
  share?: ReactNode;
  more?: ReactNode;
}

/** The actions at the end of a detail's toolbar, in the same order for every item. */
export function DetailActions({ specific, ask, share, more }: DetailActionsProps) {
  return (
    <div className={styles.actions}>
      {specific}
      {specific && <span className={styles.separator} />}
      {ask}
      {share}
      {more}
    </div>
  );
}
