import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { createStore, useStore } from '../../kit/data/store.ts';

/** The conversation that the window left by itself, since the user had been away from it. */
export interface LeftConversation {
  sessionId: string;
  title?: string;
  provider?: ConversationProvider;
  /** Goes back to it. */
  open: () => void;
}

const left = createStore<LeftConversation | undefined>(undefined);

export function setLeftConversation(conversation: LeftConversation | undefined) {
  if (conversation !== left.get()) left.set(conversation);
}

export function clearLeftConversation() {
  setLeftConversation(undefined);
}

export function useLeftConversation(): LeftConversation | undefined {
  return useStore(left);
}
