import type { ReactNode } from 'react';
import { AgentMark, type MarkedProvider } from '../../../kit/marks/agent-mark.tsx';
import styles from './row-line.module.css';

interface RowLineProps {
  id?: string;
  /** Its state at a glance. */
  lead: ReactNode;
  provider: MarkedProvider;
  name: ReactNode;
  /** The name in plain words, for where it is cut. */
  hint: string;
  status: ReactNode;
  /** The status holds a command, which is never cut. */
  whole?: boolean;
  linked?: boolean;
  onOpen?: () => void;
  /** Its actions. */
  children?: ReactNode;
}

/** One line of the tray. All of it but its actions opens what it stands for. */
export function RowLine({
  id,
  lead,
  provider,
  name,
  hint,
  status,
  whole,
  linked,
  onOpen,
  children,
}: RowLineProps) {
  const words = (
    <>
      <span className={styles.marks}>
        <span className={styles.lead}>{lead}</span>
        <AgentMark provider={provider} size="xs" />
      </span>
      <span className={styles.words}>
        <span className={styles.name} title={hint}>
          {name}
        </span>{' '}
        <span className={styles.status} title={typeof status === 'string' ? status : undefined}>
          {status}
        </span>
      </span>
    </>
  );
  return (
    <div id={id} className={styles.row} data-linked={linked || undefined} data-whole={whole || undefined}>
      {onOpen ? (
        <button type="button" className={styles.main} aria-current={linked || undefined} onClick={onOpen}>
          {words}
        </button>
      ) : (
        <div className={styles.main}>{words}</div>
      )}
      <div className={styles.actions}>{children}</div>
    </div>
  );
}

/** An action that shows only under the pointer, or while the keyboard is in the row. */
export function WhenNear({ children }: { children: ReactNode }) {
  return <span className={styles.near}>{children}</span>;
}
