import { useCallback, useMemo } from 'react';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { useChats } from '../data/library-lists.ts';

export type NorivaChatOf = (sessionId: string) => LibraryChat | undefined;

/** Finds the chat in which the product AI works on something. Until the chats are read there is none. */
export function useNorivaChatOf(): NorivaChatOf {
  const { data } = useChats();
  const byId = useMemo(() => new Map(data?.map((chat) => [chat.id, chat])), [data]);
  return useCallback((sessionId) => byId.get(sessionId), [byId]);
}
