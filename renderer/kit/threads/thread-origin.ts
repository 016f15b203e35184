/*
 * Finds the label and the click handler that lead from a conversation back to where it was
 * started. The id is looked up as the main chat, then among the topics, then among the agents'
 * threads, and the first match with a title wins. Without one there is no way back.
 */
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import type { Parent } from '../detail-head/way-back.ts';
import { t } from '../translator.ts';

interface Places {
  mainId?: string;
  topics: readonly Pick<LibraryChat, 'id' | 'title'>[];
  threads: readonly Pick<AgentConversationRow, 'sessionId' | 'title'>[];
}

/** The way back to where a conversation was started, while that place is known and has a name. */
export function threadOrigin(
  from: string | undefined,
  { mainId, topics, threads }: Places,
  open: { chat: (id?: string) => void; thread: (id: string) => void },
): Parent | undefined {
  if (!from) return undefined;
  // The main chat goes by a fixed label, so it needs no title, and it is opened without an id.
  if (from === mainId) return { label: t('chat.main-chat'), onBack: () => open.chat() };
  const topic = topics.find(({ id }) => id === from);
  // A topic without a title doesn't end the search: the threads are still tried.
  if (topic?.title) return { label: topic.title, onBack: () => open.chat(from) };
  const thread = threads.find(({ sessionId }) => sessionId === from);
  return thread?.title ? { label: thread.title, onBack: () => open.thread(from) } : undefined;
}
