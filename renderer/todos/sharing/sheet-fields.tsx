/** What the sheets that ask whom to share with are made of. */
import type { ReactNode } from 'react';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import styles from './sheet-fields.module.css';

interface FieldProps {
  caption: string;
  note?: string;
  children: ReactNode;
}

export function Field({ caption, note, children }: FieldProps) {
  return (
    <section className={styles.field} aria-label={caption}>
      <h3>{caption}</h3>
      {children}
      {note && <p className={styles.note}>{note}</p>}
    </section>
  );
}

export interface Problem {
  text: string;
  /** Nothing went wrong: the other side isn't ready. */
  isQuiet?: boolean;
}

export function ProblemLine({ problem: { text, isQuiet } }: { problem: Problem }) {
  if (!isQuiet) return <InlineError>{text}</InlineError>;
  return (
    <p className={styles.quiet} role="alert">
      <Icon name="infoCircle" />
      {text}
    </p>
  );
}
