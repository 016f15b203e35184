import type { ReactNode } from 'react';
import { AgentMark, type MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import styles from './to-chip.module.css';

interface ToChipProps {
  provider?: MarkedProvider;
  name: string;
  /** An app's picture, in place of an agent's mark. */
  logo?: ReactNode;
}

/** Who a draft goes to. */
export function ToChip({ provider, name, logo }: ToChipProps) {
  return (
    <span className={styles.chip}>
      {logo ?? (provider && <AgentMark provider={provider} size="xs" />)}
      <span className={styles.name}>{name}</span>
    </span>
  );
}
