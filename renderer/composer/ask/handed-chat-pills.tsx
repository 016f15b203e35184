import type { AriaAttributes } from 'react';
import { dotted } from '../../../main/base/values/text.ts';
import { Button } from '../../kit/controls/button.tsx';
import { Dot, WorkingDot } from '../../kit/feedback/dot.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark, type MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import styles from './ask-noriva-split-button.module.css';

/** How the chat stands that a to-do was handed to. */
export interface HandedChat {
  /** Absent while it is being made. */
  sessionId?: string;
  provider: MarkedProvider;
  status?: string;
  needsYou?: boolean;
  unseen?: boolean;
  working?: boolean;
  /** Its last run stopped partway. */
  unverified?: boolean;
}

interface HandedChatPillsProps {
  chat: HandedChat;
  /** What ties the pill to the pane that it opens. */
  link: AriaAttributes;
  onOpen: () => void;
  onRunAgain?: () => void;
}

export function HandedChatPills({ chat, link, onOpen, onRunAgain }: HandedChatPillsProps) {
  return (
    <span className={styles.pills}>
      <Button
        {...link}
        size="toolbar"
        title={t('todos.open-chat')}
        disabled={!chat.sessionId}
        onClick={onOpen}
      >
        <AgentMark provider={chat.provider} size="xs" />
        {dotted(providerNameOf(chat.provider), chat.status)}
        <ChatDot chat={chat} />
      </Button>
      {chat.unverified && onRunAgain && (
        <Button size="toolbar" onClick={onRunAgain}>
          <Icon name="retry" />
          {t('todos.unknown-confirm.confirm')}
        </Button>
      )}
    </span>
  );
}

function ChatDot({ chat }: { chat: HandedChat }) {
  if (chat.needsYou) return <Dot tone="need" />;
  if (chat.unseen) return <Dot tone="success" />;
  return chat.working ? <WorkingDot /> : null;
}
