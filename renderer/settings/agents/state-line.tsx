import type { ReactNode } from 'react';
import { Dot, type Tone } from '../../kit/feedback/dot.tsx';
import styles from './state-line.module.css';

/** How something stands, in a row's second line. */
export function StateLine({ tone, children }: { tone?: Tone; children: ReactNode }) {
  return (
    <span className={styles.line}>
      {tone && <Dot tone={tone} />}
      <span>{children}</span>
    </span>
  );
}
