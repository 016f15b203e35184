import type { ReactNode } from 'react';
import { SpeechLine } from '../../kit/feedback/speech-line.tsx';
import { NorivaMark } from '../../kit/marks/noriva-mark.tsx';
import styles from './stage.module.css';

interface StageProps {
  /** Stands where speech becomes text: the product's mark, or the person whose words they are. */
  figure?: ReactNode;
  children: ReactNode;
}

/** The quiet page of a window that has nothing else to show yet: one column under the line of speech. */
export function Stage({ figure = <NorivaMark />, children }: StageProps) {
  return (
    <main className={styles.stage}>
      <SpeechLine>{figure}</SpeechLine>
      <div className={styles.column}>{children}</div>
    </main>
  );
}
