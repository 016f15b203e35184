import { createContext, use } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { ProviderLookup, ReplyTarget } from '../../composer/replies/reply-target.ts';

/** How the messages of a view offer to be answered. */
export interface Replying {
  /** What the draft replies to now. */
  target?: ReplyTarget;
  allows: (target: ReplyTarget) => boolean;
  pick: (target: ReplyTarget) => void;
  cancel: () => void;
  providerOf: ProviderLookup;
  conversations: readonly AgentConversationRow[];
}

/** It holds nothing while a view has replies off. */
export const ReplyContext = createContext<Replying | undefined>(undefined);
export const ReplyProvider = ReplyContext.Provider;

export function useReply(): Replying | undefined {
  return use(ReplyContext);
}
