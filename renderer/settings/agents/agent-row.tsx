/*
 * Lays out one agent as a settings row with its mark, name, state and optional control, and puts
 * any further content below that row instead of inside it.
 */
import type { ReactNode } from 'react';
import { Row } from '../rows/row.tsx';
import styles from './agent-row.module.css';

interface AgentRowProps {
  mark: ReactNode;
  name: string;
  state: ReactNode;
  control?: ReactNode;
  /** What its usage is, and what it needs next. */
  children?: ReactNode;
}

export function AgentRow({ mark, name, state, control, children }: AgentRowProps) {
  return (
    <div className={styles.agent}>
      <Row icon={<span className={styles.mark}>{mark}</span>} title={name} detail={state}>
        {control}
      </Row>
      <div className={styles.more}>{children}</div>
    </div>
  );
}
