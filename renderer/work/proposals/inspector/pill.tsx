import type { ReactNode } from 'react';
import styles from './pill.module.css';

/** Names something that the work has at hand: a file, a folder, a tool. */
export function Pill({ mark, name }: { mark: ReactNode; name: string }) {
  return (
    <span className={styles.pill} title={name}>
      {mark}
      <span className={styles.name}>{name}</span>
    </span>
  );
}

export function Pills({ children }: { children: ReactNode }) {
  return <div className={styles.pills}>{children}</div>;
}
