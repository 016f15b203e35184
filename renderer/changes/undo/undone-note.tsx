import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import type { UndoneSummary } from '../changed-turn.ts';
import styles from './undo.module.css';
import { partialLine, restoredLine } from './undo-words.ts';

export function UndoneNote({ undone }: { undone: UndoneSummary }) {
  return (
    <div className={styles.note}>
      <Icon name="history" />
      <h3>{t(undone.byEarlier ? 'agent.undo.by-earlier' : 'agent.undo.as-before')}</h3>
      <p>{restoredLine(undone)}</p>
    </div>
  );
}

export function PartialReceipt({ files, skipped }: { files: number; skipped: number }) {
  return <span className={styles.receipt}>{partialLine(files, skipped)}</span>;
}
