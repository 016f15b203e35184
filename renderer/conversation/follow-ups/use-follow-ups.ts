/*
 * Joins replies and the allowance for one chat composer. useReplies works out whether the next
 * message is exempt, useUsageGate uses that for its placeholder, notice and check, and both
 * results are merged into what is returned. Counting follows the same replies, so an answer to a
 * waiting question gets no input id.
 */
import { useCallback } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { useGroupChatOn } from '../../composer/recipients/group-chat.ts';
import type { ReplyTarget } from '../../composer/replies/reply-target.ts';
import type { PlannedDraft } from '../../composer/sending/plan-send.ts';
import { useApi } from '../../kit/api.tsx';
import { inputIdOf, recordInput } from './input-id.ts';
import { usePendingAsk } from './pending-asks.ts';
import { placeFromChat } from './reply-places.ts';
import { useReplies } from './use-replies.tsx';
import { useUsageGate } from './use-usage-gate.tsx';

interface FollowUpsInputs {
  on: boolean;
  /**
   * Separate from `on`, which lets messages be picked: this one decides whether a waiting question
   * is looked up.
   */
  answers: boolean;
  chatId: string | undefined;
  conversations: readonly AgentConversationRow[];
  /** Rises with every finished turn. */
  version: number;
  onOpenPlan?: () => void;
  draftKey: string;
}

/** Replies, answers and the week's allowance in a chat with the product AI. */
export function useFollowUps({
  on,
  answers,
  chatId,
  conversations,
  version,
  onOpenPlan,
  draftKey,
}: FollowUpsInputs) {
  const api = useApi();
  const replies = useReplies({
    on,
    answers,
    resetKey: chatId,
    conversations,
    elsewhere: useCallback(
      (target: ReplyTarget) => placeFromChat(target, chatId, conversations),
      [chatId, conversations],
    ),
    groupChat: useGroupChatOn(),
    failuresIn: 'bar',
    ask: usePendingAsk(answers ? chatId : undefined),
    draftKey,
    quoteKey: draftKey,
  });
  // Must follow useReplies, whose `exempt` is true for a picked message that routes to an agent
  // or, with none picked, for a waiting question.
  const gate = useUsageGate({ version, exempt: replies.exempt, onOpenPlan });

  /** Counts a request to the product AI, and gives its id; null for a message that asks it nothing. */
  function countInput(session: string | undefined, draft: PlannedDraft): string | null {
    // Also null for a draft that can't be sent or is addressed to another provider.
    if (!replies.isQuestion(session, draft)) return null;
    const inputId = inputIdOf(draftKey, chatId, draft);
    recordInput(api, inputId);
    return inputId;
  }

  // The gate's placeholder wins, but it is undefined for an exempt message, so a reply to an agent
  // keeps its own.
  return {
    replying: replies.replying,
    composer: {
      placeholder: gate.placeholder ?? replies.placeholder,
      quote: replies.quote,
      trailing: gate.ring,
    },
    notice: gate.notice,
    countInput,
    checkAllowance: gate.pass,
    answerFor: replies.answerFor,
  };
}
