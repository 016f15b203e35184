import type { ReactNode } from 'react';
import styles from '../feedback/placeholder.module.css';

/** Stands for a detail while several rows are selected. */
export function MultiPlaceholder({ children }: { children: ReactNode }) {
  return (
    <div className={styles.placeholder} role="status">
      {children}
    </div>
  );
}
