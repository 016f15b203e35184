import { useEffect, useEffectEvent } from 'react';
import { useQuote, writeQuote } from '../draft/draft-store.ts';
import { useGroupChatAnswer, useGroupChatNow } from '../recipients/group-chat.ts';
import type { MentionSetup } from '../recipients/mention-setup.ts';
import { MAX_RECIPIENTS, type Recipient } from '../recipients/recipient.ts';
import { useRecipients, writeRecipients } from '../recipients/recipient-store.ts';

type Here = MentionSetup['here'];

export interface Addressing {
  addressed: readonly Recipient[];
  /** How many recipients a message may have. */
  max: number;
  full: boolean;
  /** Of a list, those that a message may go to. */
  allowed: (list: readonly Recipient[]) => readonly Recipient[];
  /** Of a list, those that aren't the composer's own thread. */
  away: (list: readonly Recipient[]) => readonly Recipient[];
}

/** To whom a draft is addressed, and what the account allows of that. */
export function useAddressing(key: string, here: Here | undefined): Addressing {
  const addressed = useRecipients(key);
  const quote = useQuote(key);
  const groupChat = useGroupChatAnswer();
  const groupChatNow = useGroupChatNow();

  const fallBackToOne = useEffectEvent(() => {
    // What is drawn may be older than what is known: nothing is taken from a draft on an answer that is past.
    if (!here || groupChatNow() !== false) return;
    const kept = addressed.filter((recipient) => isOwner(recipient, here)).slice(0, 1);
    if (!isNewTopic(here) && kept.length < addressed.length) writeRecipients(key, kept, 1);
    if (quote?.conversationId && quote.conversationId !== here.id) writeQuote(key, undefined);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rule holds again whenever one of these changes
  useEffect(() => {
    if (groupChat === false) fallBackToOne();
  }, [groupChat, addressed, quote, here?.provider, here?.id]);

  return {
    addressed,
    max: groupChat ? MAX_RECIPIENTS : 1,
    full: groupChat === true && addressed.length >= MAX_RECIPIENTS,
    allowed(list) {
      if (!here) return [];
      return groupChat || isNewTopic(here) ? list : list.filter((recipient) => isOwner(recipient, here));
    },
    away: (list) => list.filter((recipient) => here && !isOwner(recipient, here)),
  };
}

function isNewTopic({ provider, id }: Here): boolean {
  return provider === 'noriva' && id === undefined;
}

/** The thread that the composer writes in, or the topic that its message will open. */
function isOwner(recipient: Recipient, here: Here): boolean {
  if (recipient.kind === 'thread') return recipient.sessionId === here.id;
  return recipient.kind === 'new' && recipient.provider === 'noriva' && isNewTopic(here);
}
