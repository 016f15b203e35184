import { useCallback, useMemo } from 'react';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { useApi } from '../api.tsx';
import { useAsync } from '../data/use-cached.ts';

export type NorivaChatOf = (sessionId: string) => LibraryChat | undefined;

/** Finds the chat in which the product AI works on something. Until the chats are read there is none. */
export function useNorivaChatOf(): NorivaChatOf {
  const { library } = useApi();
  const { data } = useAsync(() => library.listSessions('chat'), 'chats', ['sessions', 'tags']);
  const byId = useMemo(() => new Map(data?.map((chat) => [chat.id, chat])), [data]);
  return useCallback((sessionId) => byId.get(sessionId), [byId]);
}
