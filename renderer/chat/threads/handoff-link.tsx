import {
  type ConversationProvider,
  providerName,
} from '../../../main/conversation/threads/agent-providers.ts';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';
import styles from './handoffs.module.css';

interface HandoffLinkProps {
  anchor: string;
  provider: ConversationProvider;
  title: string;
  onShow: () => void;
}

/** Stands for an older hand-off to a thread, and leads to the newest. */
export function HandoffLink({ anchor, provider, title, onShow }: HandoffLinkProps) {
  return (
    <button type="button" id={anchor} className={styles.link} onClick={onShow}>
      <AgentMark provider={provider} size="xs" />
      <b title={title}>{title}</b>
      <span className={styles.meta}>
        {providerName(provider)} · {t('chat.handed-off')}
      </span>
      <span className={styles.onward}>{t('chat.latest-below')}</span>
    </button>
  );
}
