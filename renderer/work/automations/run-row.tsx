/*
 * Draws rows of buttons that share one style, in a section with a caption. RunRow shows a title
 * and a state and may lead somewhere, while AddRow starts something in a dialog. The section takes
 * its rows as children, so their choice and order are up to the caller.
 */
import type { ReactNode } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import type { PictureName } from '../../kit/icons/icons.ts';
import styles from './run-row.module.css';

export function RunRows({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <section className={styles.rows} aria-label={caption}>
      <h3>{caption}</h3>
      {children}
    </section>
  );
}

interface RunRowProps {
  icon?: PictureName;
  title: string;
  time?: string;
  state: string;
  /** It is open beside the list. */
  current?: boolean;
  /** None where it leads nowhere. */
  onOpen?: () => void;
}

/**
 * Without onOpen the button is disabled but keeps its words and its chevron. When the row isn't
 * current, aria-current is left off.
 */
export function RunRow({ icon, title, time, state, current, onOpen }: RunRowProps) {
  return (
    <button
      type="button"
      className={styles.row}
      aria-current={current || undefined}
      disabled={!onOpen}
      onClick={onOpen}
    >
      {icon && <Icon name={icon} />}
      <span className={styles.words}>
        <strong title={title}>{title}</strong>
        <span>{state}</span>
      </span>
      {time && <span className={styles.time}>{time}</span>}
      <Icon name="chevronRight" className={styles.chevron} />
    </button>
  );
}

/**
 * The row announces a dialog to assistive technology, so onClick has to open one.
 */
export function AddRow({ label, onClick }: { label: string; onClick: () => void }) {
  return (
    <button type="button" className={styles.row} aria-haspopup="dialog" onClick={onClick}>
      <Icon name="plus" />
      {label}
    </button>
  );
}
