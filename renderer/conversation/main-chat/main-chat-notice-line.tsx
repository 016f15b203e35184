import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import styles from './main-chat.module.css';
import { useMainChatNotice } from './main-chat-notice.ts';
import { undoMainChat } from './set-main-chat.ts';

/** Floats at the foot of the nearest positioned element, so that nothing moves when it comes and goes. */
export function MainChatNoticeLine() {
  const api = useApi();
  const notice = useMainChatNotice();
  if (!notice) return null;
  if (notice.kind === 'failed')
    return (
      <p className={styles.notice} role="alert" data-raised>
        {notice.text}
      </p>
    );
  const { title, undo } = notice;
  return (
    <p className={styles.notice} role="status" data-raised>
      <span className={styles.cut}>{t('main-chat.now-is', { title })}</span>
      {undo && (
        <Button kind="link" onClick={() => void undoMainChat(api, undo)}>
          {t('main-chat.undo')}
        </Button>
      )}
    </p>
  );
}
