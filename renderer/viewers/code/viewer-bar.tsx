import type { ReactNode } from 'react';
import styles from './viewer-bar.module.css';

/** The row above a file's content. */
export function ViewerBar({ start, children }: { start?: ReactNode; children?: ReactNode }) {
  return (
    <div className={styles.bar}>
      {start}
      <div className={styles.actions}>{children}</div>
    </div>
  );
}
