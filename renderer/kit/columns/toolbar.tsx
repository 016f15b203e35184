import type { ReactNode } from 'react';
import styles from './toolbar.module.css';

interface ToolbarProps {
  /** As a rule a heading. */
  children: ReactNode;
  /** What can be done, at the end. */
  actions?: ReactNode;
}

/** The head of a column. It lies in the title band, and moves the window where it holds nothing. */
export function Toolbar({ children, actions }: ToolbarProps) {
  return (
    <header className={styles.toolbar}>
      <div className={styles.title}>{children}</div>
      {actions && <div className={styles.actions}>{actions}</div>}
    </header>
  );
}
