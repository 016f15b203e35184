/*
 * Draws whatever the window's notice store holds, or nothing when it is empty. A failure can be
 * closed by hand, while a success can offer Undo, which passes the stored pair of ids to
 * undoMainChat.
 */
import { useApi } from '../../kit/api.tsx';
import { Notice } from '../../kit/feedback/page-notice.tsx';
import { t } from '../../kit/translator.ts';
import styles from './main-chat.module.css';
import { forgetMainChatNotice, useMainChatNotice } from './main-chat-notice.ts';
import { undoMainChat } from './set-main-chat.ts';

/** Floats at the foot of the nearest positioned element, so that nothing moves when it comes and goes. */
export function MainChatNoticeLine() {
  const api = useApi();
  const notice = useMainChatNotice();
  if (!notice) return null;
  // Undefined when there was no main chat before, and the notice then has no action.
  const undo = notice.kind === 'set' ? notice.undo : undefined;
  return (
    <div className={styles.notice}>
      {notice.kind === 'failed' ? (
        <Notice onClose={forgetMainChatNotice}>{notice.text}</Notice>
      ) : (
        <Notice action={undo && { label: t('main-chat.undo'), onClick: () => void undoMainChat(api, undo) }}>
          {t('main-chat.now-is', { title: notice.title })}
        </Notice>
      )}
    </div>
  );
}
