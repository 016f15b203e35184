import type { ReactNode } from 'react';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { whyLine } from '../../why-line.ts';
import type { ShownStep } from '../rules/step-agents.ts';
import styles from './approval.module.css';

interface StepWordsProps {
  step: ShownStep;
  note?: string;
  /** At the end of the line, or under the words where the card is narrow. */
  children: ReactNode;
}

/** Who does a step, what it is, and why it is theirs. */
export function StepWords({ step, note, children }: StepWordsProps) {
  const why = whyLine(step);
  return (
    <>
      <span className={styles.mark}>
        <AgentMark provider={step.provider} size="xs" label={step.agent} />
      </span>
      <span className={styles.beside}>
        <span className={styles.words}>
          <b>{step.text}</b> {note && <span className={styles.small}>{note}</span>}{' '}
          {why && <span className={styles.why}>{why}</span>}
        </span>{' '}
        {children}
      </span>
    </>
  );
}
