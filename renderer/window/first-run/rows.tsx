import type { ReactNode } from 'react';
import styles from './first-run.module.css';

export function Rows({ children }: { children: ReactNode }) {
  return <div className={styles.rows}>{children}</div>;
}

interface RowProps {
  /** A `label` is all one with the control at its end. */
  as?: 'div' | 'label';
  mark: ReactNode;
  title: string;
  /** Under the title. */
  children: ReactNode;
  end?: ReactNode;
}

export function Row({ as: Element = 'div', mark, title, children, end }: RowProps) {
  return (
    <Element className={styles.row}>
      <span className={styles.mark}>{mark}</span>
      <span className={styles.words}>
        <b>{title}</b>
        <small>{children}</small>
      </span>
      {end}
    </Element>
  );
}

/** The button that leads to the next step, with a note under it. */
export function NextStep({ note, children }: { note?: string; children: ReactNode }) {
  return (
    <div className={styles.onward}>
      {children}
      {note && <p className={styles.note}>{note}</p>}
    </div>
  );
}
