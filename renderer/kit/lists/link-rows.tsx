import type { MouseEvent, ReactNode } from 'react';
import { Icon } from '../icons/icon.tsx';
import type { PictureName } from '../icons/icons.ts';
import styles from './link-rows.module.css';

/** Rows of a detail under a caption of their own. */
export function CaptionedRows({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <section className={styles.rows} aria-label={caption}>
      <h3>{caption}</h3>
      {children}
    </section>
  );
}

interface LinkRowProps {
  icon?: PictureName;
  title: string;
  /** What a click does, where the title doesn't tell. */
  hint?: string;
  time?: string;
  done?: boolean;
  /** It is open beside the rows. */
  current?: boolean;
  /** None where it leads nowhere. */
  onOpen?: (event: MouseEvent) => void;
  /** More about it, below its title. */
  children?: ReactNode;
}

/** Something that a detail belongs to or that came of it. */
export function LinkRow({ icon, title, hint, time, done, current, onOpen, children }: LinkRowProps) {
  const content = (
    <>
      {icon && <Icon name={icon} />}
      <span className={styles.words} data-done={done || undefined}>
        <strong title={title}>{title}</strong>
        {children && <span>{children}</span>}
      </span>
      {time && <span className={styles.time}>{time}</span>}
      <Icon name="chevronRight" className={styles.chevron} />
    </>
  );
  if (!onOpen) return <div className={styles.row}>{content}</div>;
  return (
    <button
      type="button"
      className={styles.row}
      aria-current={current || undefined}
      title={hint}
      onClick={onOpen}
    >
      {content}
    </button>
  );
}

/** Adds another one. */
export function AddRow({ label, onClick }: { label: string; onClick: () => void }) {
  return (
    <button type="button" className={styles.row} aria-haspopup="dialog" onClick={onClick}>
      <Icon name="plus" />
      {label}
    </button>
  );
}
