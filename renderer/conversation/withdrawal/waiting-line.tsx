import { Button } from '../../kit/controls/button.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { t } from '../../kit/translator.ts';
import styles from './waiting-line.module.css';

interface WaitingLineProps {
  text: string;
  onSendNow?: () => void;
  onWithdraw?: () => void;
  onRetry?: () => void;
  onRemove?: () => void;
}

/** Under a message that hasn't been read yet: why it waits, and what can be done about it. */
export function WaitingLine({ text, onSendNow, onWithdraw, onRetry, onRemove }: WaitingLineProps) {
  return (
    <div className={styles.line}>
      <span role="status">{text}</span>
      <Action label={t('chat.queue.send-now')} hint={t('chat.queue.send-now-hint')} run={onSendNow} />
      <Action label={t('chat.queue.withdraw')} hint={t('chat.queue.withdraw-hint')} run={onWithdraw} />
      <Action label={t('chat.try-again')} run={onRetry} />
      {onRemove && <IconButton small icon="close" label={t('chat.queue.remove')} onClick={onRemove} />}
    </div>
  );
}

function Action({ label, hint, run }: { label: string; hint?: string; run?: () => void }) {
  if (!run) return null;
  return (
    <Button kind="quiet" size="small" title={hint} onClick={() => run()}>
      {label}
    </Button>
  );
}
