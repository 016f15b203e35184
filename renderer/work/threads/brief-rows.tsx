/** What an agent was told with the work that the product AI handed to it, folded into one line. */
import { type ReactNode, useState } from 'react';
import type { HandoffBrief } from '../../../main/library/transcript/handoff.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { Collapse } from '../../kit/markdown/collapse.tsx';
import { t } from '../../kit/translator.ts';
import styles from '../brief/brief.module.css';
import { BriefSections } from '../brief/brief-sections.tsx';
import { briefSummary } from './brief-summary.ts';

interface HandoffBriefRowProps {
  brief: HandoffBrief;
  /** The agent's name. */
  agent: string;
  /** The user's words stand right above, so the goal isn't repeated. */
  wordsAbove?: boolean;
}

export function HandoffBriefRow({ brief, agent, wordsAbove }: HandoffBriefRowProps) {
  return (
    <FoldedRow line={briefSummary(brief)}>
      <BriefSections brief={wordsAbove ? { ...brief, goal: '' } : brief} />
      {brief.canAsk && <p className={styles.foot}>{t('work.brief.can-ask', { agent })}</p>}
    </FoldedRow>
  );
}

export function NorivaBriefRow({ text, agent }: { text: string; agent: string }) {
  return (
    <FoldedRow line={<b>{t('work.brief.got', { agent })}</b>}>
      <p className={styles.plain}>{text}</p>
    </FoldedRow>
  );
}

function FoldedRow({ line, children }: { line: ReactNode; children: ReactNode }) {
  const [open, setOpen] = useState(false);
  return (
    <div className={styles.row}>
      <button type="button" className={styles.fold} aria-expanded={open} onClick={() => setOpen(!open)}>
        <Icon name="chevronRight" className={styles.chevron} />
        <span>{line}</span>
      </button>
      <Collapse open={open}>
        <div className={styles.body}>{children}</div>
      </Collapse>
    </div>
  );
}
