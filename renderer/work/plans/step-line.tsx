import type { ReactNode } from 'react';
import { COMPANION_PANE_ID } from '../../kit/detail-head/ask-pane.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import styles from './step-line.module.css';

interface StepLineProps {
  anchor: string;
  /** Its conversation is open beside the chat. */
  linked: boolean;
  /** Absent until the step has a conversation. */
  onOpen?: () => void;
  children: ReactNode;
}

/** A step in its card. Once it has a conversation, the whole line leads there. */
export function StepLine({ anchor, linked, onOpen, children }: StepLineProps) {
  if (!onOpen)
    return (
      <div id={anchor} className={styles.line}>
        {children}
      </div>
    );
  return (
    <button
      type="button"
      id={anchor}
      className={styles.line}
      aria-expanded={linked}
      aria-controls={linked ? COMPANION_PANE_ID : undefined}
      onClick={onOpen}
    >
      {children}
      <Icon name="chevronRight" className={styles.end} />
    </button>
  );
}
