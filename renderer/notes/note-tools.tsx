import type { ReactNode } from 'react';
import styles from './notes.module.css';

/** The row above a note: how detailed it is, and what can be done with it. */
export function NoteTools({ tabs, tools }: { tabs?: ReactNode; tools?: ReactNode }) {
  if (!tools) return tabs;
  return (
    <div className={styles.tools}>
      {tabs}
      <div className={styles.end}>{tools}</div>
    </div>
  );
}
