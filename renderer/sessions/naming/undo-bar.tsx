import { Button } from '../../kit/controls/button.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { t } from '../../kit/translator.ts';
import styles from './docks.module.css';

/** What was just changed, and how to take it back. */
export function UndoBar({ message, onUndo }: { message: string; onUndo: () => void }) {
  return (
    <div className={styles.dock} role="status" data-raised>
      <span>{message}</span>
      <Button kind="quiet" size="small" onClick={onUndo}>
        {t('speakers.undo')}
      </Button>
    </div>
  );
}

/** In sight from wherever in a long transcript the change was tried. */
export function FailureBar({ onClose }: { onClose: () => void }) {
  return (
    <div className={styles.dock} role="alert" data-raised>
      <span>{t('speakers.save-failed')}</span>
      <IconButton icon="close" label={t('common.close')} small onClick={onClose} />
    </div>
  );
}
