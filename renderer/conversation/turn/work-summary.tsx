/** What is left of a finished turn's work: how long it took, the way to its steps, and what it changed. */
import { t } from '../../kit/translator.ts';
import { ChangeCounts } from '../changes/change-counts.tsx';
import { useChangesPane } from '../changes/changes-pane-context.ts';
import { StepsToggle } from '../steps/steps-toggle.tsx';
import type { ChangeTotals } from './rules/part-standing.ts';
import styles from './turn.module.css';

interface WorkSummaryProps {
  taskId: string;
  title: string;
  /** There are rows to unfold. */
  steps: boolean;
  expanded: boolean;
  changes?: ChangeTotals;
  onToggle: () => void;
  onOpenChanges?: () => void;
}

export function WorkSummary({
  taskId,
  title,
  steps,
  expanded,
  changes,
  onToggle,
  onOpenChanges,
}: WorkSummaryProps) {
  const shown = useChangesPane()?.shown;
  return (
    <div className={styles.summary}>
      {steps ? (
        <StepsToggle expanded={expanded} onToggle={onToggle}>
          {title}
        </StepsToggle>
      ) : (
        title
      )}
      {changes && onOpenChanges && (
        <ChangesChip
          totals={changes}
          pressed={shown?.taskId === taskId && shown.tab !== 'files'}
          onClick={onOpenChanges}
        />
      )}
    </div>
  );
}

interface ChangesChipProps {
  totals: ChangeTotals;
  pressed?: boolean;
  onClick: () => void;
}

export function ChangesChip({
  totals: { added, removed, undone },
  pressed = false,
  onClick,
}: ChangesChipProps) {
  if (undone) return <span className={styles.changes}>{t('agent.undo.undone')}</span>;
  return (
    <button
      type="button"
      className={styles.changes}
      title={t('agent.turn.show-changes')}
      aria-pressed={pressed}
      onClick={() => onClick()}
    >
      {added + removed > 0 ? <ChangeCounts added={added} removed={removed} /> : t('agent.changes')}
    </button>
  );
}
