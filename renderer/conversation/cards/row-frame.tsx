/** What the rows of a card share: the whole row opens, and what stands on it can still be pressed by itself. */
import type { ReactNode } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import styles from './row-frame.module.css';

export interface Tick {
  on: boolean;
  label: string;
  toggle: () => void;
}

export interface RowLook {
  /** No line divides it from what is above. */
  first?: boolean;
  /** Its detail is open. */
  selected?: boolean;
  /** It is left out. */
  off?: boolean;
  onOpen?: () => void;
}

interface RowFrameProps extends RowLook {
  openLabel: string;
  lead?: ReactNode;
  title: ReactNode;
  aside?: ReactNode;
  /** The line under the title. */
  children?: ReactNode;
}

export function RowFrame(props: RowFrameProps) {
  const { first, selected, off, onOpen, openLabel, lead, title, aside, children } = props;
  return (
    <li
      className={styles.row}
      data-first={first || undefined}
      data-selected={selected || undefined}
      data-off={off || undefined}
    >
      {onOpen && (
        <button
          type="button"
          className={styles.open}
          aria-label={openLabel}
          aria-current={selected || undefined}
          onClick={onOpen}
        />
      )}
      {lead && <span className={styles.lead}>{lead}</span>}
      <div className={styles.words}>
        <div className={styles.title}>{title}</div>
        {children && <div className={styles.status}>{children}</div>}
      </div>
      {aside && <span className={styles.aside}>{aside}</span>}
      {onOpen && <Icon name="chevronRight" className={styles.chevron} />}
    </li>
  );
}

export function TickBox({ on, label, toggle }: Tick) {
  return <input type="checkbox" className={styles.tick} checked={on} aria-label={label} onChange={toggle} />;
}

/** The list that `DraftRow` and `CardRow` stand in. */
export function CardRows({ children }: { children: ReactNode }) {
  return <ul className={styles.rows}>{children}</ul>;
}
