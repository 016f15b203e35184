/*
 * Loads the chat's session, picks out of its turns the briefs handed to one conversation, and
 * serves them as a map that is built again only when useSame gives another list.
 */
import { useMemo } from 'react';
import type { HandoffBrief } from '../../../main/library/transcript/handoff.ts';
import { useApi } from '../../kit/api.tsx';
import { ofSession } from '../../kit/data/library-changes.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import { useSame } from '../../kit/data/use-same.ts';

/** The briefs that a chat gave this conversation, by their goal: the words of the message that each came with. */
export function useHandoffBriefs(conversationId: string, chatId?: string): ReadonlyMap<string, HandoffBrief> {
  const { library } = useApi();
  // Hooks must run on every render, so without a chat the loader still runs and yields null, which
  // ends as an empty map.
  const { data: chat } = useAsync(
    async () => (chatId ? library.getSession(chatId) : null),
    `session:${chatId ?? 'none'}`,
    chatId ? ['events', 'sessions'] : undefined,
    chatId ? ofSession(chatId) : undefined,
  );
  const given = useMemo(
    () =>
      (chat?.transcript?.turns ?? [])
        .flatMap(({ handoffs = [] }) => handoffs)
        .flatMap(({ conversationId: to, brief }) => (to === conversationId && brief ? [brief] : [])),
    [chat, conversationId],
  );
  const briefs = useSame(given);
  // Where two briefs share a goal, the later one in the transcript replaces the earlier.
  return useMemo(() => new Map(briefs.map((brief) => [brief.goal, brief])), [briefs]);
}
