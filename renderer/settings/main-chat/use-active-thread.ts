import { useEffect, useState } from 'react';
import type { MovedOn } from '../../../main/chat/current-conversation.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { useApi } from '../../kit/api.tsx';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';

/** The user may move on on another device, of which the core hears nothing. */
const ACTIVE_EVERY_MS = 30_000;

/** The thread that the user is in, on any device, as far as it is known. */
export function useActiveThread(): MovedOn {
  const { conversation } = useApi();
  const [active, setActive] = useState<MovedOn>();
  useEffect(() => {
    let isOpen = true;
    const ask = () => {
      conversation.movedOn().then(
        (answer) => isOpen && setActive(answer),
        () => {},
      );
    };
    ask();
    const timer = setInterval(ask, ACTIVE_EVERY_MS);
    const stop = conversation.onChange(ask);
    return () => {
      isOpen = false;
      clearInterval(timer);
      stop();
    };
  }, [conversation]);
  return active;
}

export interface ActiveThread {
  provider: MarkedProvider;
  name: string;
}

/** The row of the active thread; none while nothing is active, and for a thread that isn't listed here yet. */
export function activeOf(
  active: MovedOn,
  mainId: string | undefined,
  chats: readonly Pick<LibraryChat, 'id' | 'title'>[],
  conversations: readonly Pick<AgentConversationRow, 'sessionId' | 'provider' | 'title'>[],
): ActiveThread | undefined {
  if (!active || active === 'main') return undefined;
  const { kind, sessionId } = active;
  const nameOf = (title: string) => (sessionId === mainId ? t('sidebar.main-chat') : title);
  if (kind === 'topic') {
    const chat = chats.find(({ id }) => id === sessionId);
    return chat && { provider: 'noriva', name: nameOf(chat.title) };
  }
  const row = conversations.find((each) => each.sessionId === sessionId);
  return row && { provider: row.provider, name: nameOf(row.title) };
}
