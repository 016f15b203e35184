import { Button } from '../controls/button.tsx';
import { IconButton } from '../controls/icon-button.tsx';
import { t } from '../translator.ts';
import styles from './page-notice.module.css';

interface NoticeProps {
  /** What came of the last thing done. */
  children: string;
  /** It failed: the notice stays until it is taken away. Without one the notice goes by itself. */
  onClose?: () => void;
  /** What can be done about it. */
  action?: { label: string; onClick: () => void };
}

/** The one line that a page says, over its end. */
export function PageNotice(props: NoticeProps) {
  return (
    <div className={styles.place} data-page-notice>
      <Notice key={props.children} {...props} />
    </div>
  );
}

export function Notice({ children, onClose, action }: NoticeProps) {
  return (
    <div className={styles.notice} role={onClose ? 'alert' : 'status'} data-notice data-raised>
      <span className={styles.text}>{children}</span>
      {action && (
        <Button kind="link" size="small" onClick={action.onClick}>
          {action.label}
        </Button>
      )}
      {onClose && <IconButton icon="close" label={t('common.close')} small onClick={onClose} />}
    </div>
  );
}
