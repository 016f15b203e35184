import { Button } from '../controls/button.tsx';
import { t } from '../translator.ts';
import styles from './placeholder.module.css';

interface ErrorNoticeProps {
  message: string;
  onRetry?: () => void;
}

/** Stands where something should have been. */
export function ErrorNotice({ message, onRetry }: ErrorNoticeProps) {
  return (
    <div className={styles.placeholder} role="alert">
      <p>{message}</p>
      {onRetry && (
        <Button size="small" onClick={onRetry}>
          {t('common.try-again')}
        </Button>
      )}
    </div>
  );
}
