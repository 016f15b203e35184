/*
 * Lists what a turn put into memory, one line for each receipt, as long as the experiment's flag
 * is on. The lines get an edit button only when the caller passes onEdit.
 */
import { MEMORY } from '../../../../main/account/feature-flags.ts';
import type { MemoryReceipt } from '../../../../main/library/transcript/transcript-turn.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { useExperiments } from '../../../kit/status/experiments.ts';
import { t } from '../../../kit/translator.ts';
import styles from './receipts.module.css';

interface MemoryReceiptsProps {
  receipts: readonly MemoryReceipt[];
  onEdit?: () => void;
}

/** What the product AI will remember of a turn. */
export function MemoryReceipts({ receipts, onEdit }: MemoryReceiptsProps) {
  // The list is checked out here because a hook can't be called on a condition: with no receipts
  // Remembered isn't mounted, and useExperiments doesn't run.
  return receipts.length > 0 && <Remembered receipts={receipts} onEdit={onEdit} />;
}

/** What a reply remembered. Only the few replies that have receipts follow the experiments. */
function Remembered({ receipts, onEdit }: MemoryReceiptsProps) {
  if (!useExperiments().flags[MEMORY]) return null;
  // The button calls onEdit without arguments, so the click event doesn't reach the caller.
  return receipts.map(({ id, text }) => (
    <p key={id} className={styles.remembered}>
      <Icon name="check" className={styles.sign} />
      <strong>{t('ui.remembered')}</strong>
      <span className={styles.fact}>{text}</span>
      {onEdit && (
        <Button kind="link" size="small" onClick={() => onEdit()}>
          {t('common.edit')}
        </Button>
      )}
    </p>
  ));
}
