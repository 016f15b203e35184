/*
 * Draws a row of icon, title and optional smaller words: a button with a chevron where `onOpen` is
 * given, a plain block otherwise.
 */
import type { MouseEvent, ReactNode } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import type { PictureName } from '../../kit/icons/icons.ts';
import styles from './provenance.module.css';

interface ProvenanceRowProps {
  icon: PictureName;
  title: string;
  /** Of a row that leads somewhere. */
  hint?: string;
  onOpen?: (event: MouseEvent) => void;
  children?: ReactNode;
}

export function ProvenanceRow({ icon, title, hint, onOpen, children }: ProvenanceRowProps) {
  // Browsers show the innermost title as the tooltip, so the text gives up its own where the
  // button has a hint to show.
  const words = (
    <>
      <Icon name={icon} />
      <span className={styles.words}>
        <strong title={hint ? undefined : title}>{title}</strong>
        {children && <span>{children}</span>}
      </span>
    </>
  );
  if (!onOpen) return <div className={styles.row}>{words}</div>;
  return (
    <button type="button" className={styles.row} title={hint} onClick={onOpen}>
      {words}
      <Icon name="chevronRight" className={styles.chevron} />
    </button>
  );
}
