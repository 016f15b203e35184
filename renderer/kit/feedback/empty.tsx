import type { ReactNode } from 'react';
import styles from './placeholder.module.css';

interface EmptyProps {
  title: string;
  /** What to do next, or why there is nothing. */
  children?: ReactNode;
}

export function Empty({ title, children }: EmptyProps) {
  return (
    <div className={styles.placeholder}>
      <strong>{title}</strong>
      {children && <p>{children}</p>}
    </div>
  );
}
