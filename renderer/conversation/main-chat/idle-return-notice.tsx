/*
 * Shows a status line with two ways out: the wide button clears the stored conversation and
 * reopens it, the close icon just clears it. It keeps no state and draws from the `left` it is
 * given.
 */
import { Button } from '../../kit/controls/button.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';
import { clearLeftConversation, type LeftConversation } from './left-conversation.ts';
import styles from './main-chat.module.css';

/** Says why the main chat is in front, and leads back to where the user was. */
export function IdleReturnNotice({ left }: { left: LeftConversation }) {
  function goBack() {
    // Cleared before open(), so that nothing open() may store is wiped afterwards; `left` is a
    // prop and outlives the clearing.
    clearLeftConversation();
    left.open();
  }
  return (
    <div className={styles.idle} role="status" aria-label={t('chat.idle-return.label')}>
      <p>{t('chat.idle-return.text')}</p>
      <Button size="small" onClick={goBack}>
        {t('chat.idle-return.return-to')} {left.provider && <AgentMark provider={left.provider} size="xs" />}
        <span className={styles.cut}>{left.title || t('chat.idle-return.untitled')}</span>
      </Button>
      <IconButton icon="close" small label={t('chat.idle-return.dismiss')} onClick={clearLeftConversation} />
    </div>
  );
}
