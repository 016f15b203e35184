import { useMemo } from 'react';
import { mentionChoices } from '../../composer/recipients/agent-choices.ts';
import {
  computerGroups,
  mentionThreads,
  norivaThreads,
  ownFirst,
} from '../../composer/recipients/candidates.ts';
import { useGroupChatOn } from '../../composer/recipients/group-chat.ts';
import type { MentionSetup } from '../../composer/recipients/mention-setup.ts';
import { useListedComputerSessions } from '../../conversation/chains/computer-sessions.tsx';
import { useApi } from '../../kit/api.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import { endCardId } from '../../kit/threads/conversation-rows.ts';
import type { ChatPage } from '../page/use-chat-page.ts';
import { chatDeliveries } from './chat-deliveries.ts';

const NOBODY = { choices: [], threads: [], computers: [] };

/** The "@" of a chat with the product AI. */
export function useChatMention(page: ChatPage): MentionSetup {
  const api = useApi();
  const { props, shown, agents, proposalsOn } = page;
  const { onTopic, onToggleCompanion, onOpenConversation } = props.ifStillHere ?? props;
  const deliveries = chatDeliveries({
    api,
    chatId: shown.id,
    draftKey: shown.draftKey,
    isNewTopic: props.topic === 'new',
    proposalsOn,
    isPaired: agents.thisMacId !== undefined,
    openBeside: (id) => onToggleCompanion?.({ id, anchor: endCardId(id) }),
    openAsPage: page.isBlankPage ? onOpenConversation : undefined,
    onTopic,
    onCloseThread: props.onCloseThread,
  });

  async function onEnsureRoom({ requestId, roomId }: { requestId: string; roomId: string }) {
    const { sessionId } = await api.chat.create(requestId, undefined, roomId);
    shown.ensureListed(sessionId);
    return sessionId;
  }

  return {
    ...useOffers(page),
    ...deliveries,
    ...(shown.id === undefined && { onEnsureRoom, onEnterRoom: shown.enter }),
  };
}

function useOffers({ shown: { id, chats }, conversations, agents, proposalsOn, modified }: ChatPage) {
  const experiments = useExperiments();
  const sessions = useListedComputerSessions();
  const isOn = useGroupChatOn() && proposalsOn && modified.planId === undefined;
  // They may be thousands, and the agents' status changes many times a second.
  const threads = useMemo(() => {
    if (!isOn) return [];
    const started = mentionThreads(
      conversations,
      ({ root, parent }) => id !== undefined && [root, parent].includes(id),
    );
    return ownFirst(started, norivaThreads(chats, id));
  }, [isOn, id, chats, conversations]);

  return useMemo(() => {
    const here = { provider: 'noriva', id } as const;
    if (!isOn) return { here, ...NOBODY };
    return {
      here,
      choices: mentionChoices(experiments, agents, conversations),
      threads,
      computers: computerGroups(agents.devices, sessions, conversations, agents.thisMacId),
    };
  }, [isOn, id, threads, conversations, agents, experiments, sessions]);
}
