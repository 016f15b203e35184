/*
 * Feeds the shared reply logic of useReplies with what an agent's conversation knows. The newest
 * user message that carries an ask goes to useShownAsk, usePendingAsk then gives the question that
 * waits, and useReplies turns it and the picked message into placeholder, quote and answerFor.
 * While proposals are off, no question is looked up.
 */
import { useCallback } from 'react';
import type { ConversationMessage } from '../../../main/conversation/message-list/conversation-message.ts';
import type { CarriedItem } from '../../composer/draft/carried-item.ts';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { readQuote } from '../../composer/draft/draft-store.ts';
import { useGroupChatOn } from '../../composer/recipients/group-chat.ts';
import type { ReplyTarget } from '../../composer/replies/reply-target.ts';
import { useProposalsOn } from '../../kit/status/proposals.ts';
import { usePendingAsk, useShownAsk } from './pending-asks.ts';
import { placeFromConversation } from './reply-places.ts';
import { useReplies } from './use-replies.tsx';

/**
 * One shared array: useReplies memoizes on `conversations`, so a new [] at every render would
 * rebuild `replying` every time.
 */
const NONE: readonly never[] = [];

/** Replies and answers in an agent's conversation. `chatSessionId` is the chat that handed the work to it. */
export function useAgentReplies(
  conversationId: string,
  chatSessionId: string | undefined,
  messages: readonly ConversationMessage[] = NONE,
) {
  const on = useProposalsOn();
  const asking = on ? messages.findLast((message) => message.kind === 'user' && message.ask) : undefined;
  useShownAsk(conversationId, asking?.kind === 'user' ? asking.ask : undefined);
  const ask = usePendingAsk(on ? conversationId : undefined);
  const quoteKey = agentDraftKey(conversationId);

  // With 'composer', a failed answerAsk throws without also setting the note above the words.
  const { replying, placeholder, quote, answerFor } = useReplies({
    on,
    answers: on,
    resetKey: conversationId,
    conversations: NONE,
    elsewhere: useCallback(
      (target: ReplyTarget) => placeFromConversation(target, conversationId, chatSessionId),
      [conversationId, chatSessionId],
    ),
    groupChat: useGroupChatOn(),
    failuresIn: 'composer',
    ask,
    draftKey: quoteKey,
    quoteKey,
  });

  return {
    on,
    replying,
    placeholder,
    quote,
    // Reads the quote at the time of the call, not of the render.
    answerFor: ({ words, items }: { words: string; items: readonly CarriedItem[] }) =>
      answerFor(conversationId, { words, items, quote: readQuote(quoteKey) }),
  };
}
