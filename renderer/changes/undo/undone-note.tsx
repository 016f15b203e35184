import { Icon } from '../../kit/icons/icon.tsx';
import type { UndoneSummary } from '../changed-turn.ts';
import styles from './undo.module.css';
import { partialLine, restoredLine } from './undo-words.ts';

export function UndoneNote({ undone }: { undone: UndoneSummary }) {
  return (
    <div className={styles.note}>
      <Icon name="history" />
      <h3>
        {undone.byEarlier ? 'Undone with the earlier turn' : 'Back to how they were before this message'}
      </h3>
      <p>{restoredLine(undone)}</p>
    </div>
  );
}

export function PartialReceipt({ files, skipped }: { files: number; skipped: number }) {
  return <span className={styles.receipt}>{partialLine(files, skipped)}</span>;
}
