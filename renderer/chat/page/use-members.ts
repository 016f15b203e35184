import { useMemo } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { descendantsOf } from '../../work/threads/descendants.ts';
import type { ChatOnScreen } from './use-shown-chat.ts';

/** The threads that were started from the chat, at any depth. Without proposals none are singled out. */
export function useMembers(
  conversations: readonly AgentConversationRow[],
  { id, chats }: ChatOnScreen,
  proposalsOn: boolean,
): ReadonlySet<string> | undefined {
  return useMemo(() => {
    if (!proposalsOn) return undefined;
    return id === undefined ? new Set() : descendantsOf(conversations, id, chats);
  }, [proposalsOn, conversations, id, chats]);
}
