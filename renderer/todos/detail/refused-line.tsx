import { Button } from '../../kit/controls/button.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import styles from './refused-line.module.css';

/** The back end has refused the to-do itself, or its note. */
export function RefusedLine({ onRetry }: { onRetry: () => void }) {
  return (
    <div className={styles.line}>
      <InlineError>{t('todos.refused')}</InlineError>
      <Button kind="link" size="small" onClick={onRetry}>
        {t('common.try-again')}
      </Button>
    </div>
  );
}
