import type { ReactNode } from 'react';
import styles from './step.module.css';

interface StepProps {
  title: string;
  note?: ReactNode;
  children: ReactNode;
}

/** One step on the way in: what is asked, a word about it, and what answers it. */
export function Step({ title, note, children }: StepProps) {
  return (
    <div className={styles.step}>
      <header>
        <h1>{title}</h1>
        {note && <p>{note}</p>}
      </header>
      {children}
    </div>
  );
}
