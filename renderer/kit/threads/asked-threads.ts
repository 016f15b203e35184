/**
 * A to-do that is handed over gets its thread only after a round trip, and its row later still. Until then the list
 * holds a place for it, so that the click is seen to have done something.
 */
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { ListedChat } from './recent-threads.ts';

export interface AskedThread {
  todo: Pick<LibraryTodo, 'id' | 'title'>;
  /** Absent when the product AI was asked. */
  provider?: ConversationProvider;
  at: string;
  /** Once the back end has named it. */
  sessionId?: string;
  /** Its to-do was seen queued. */
  marked?: true;
}

type Conversations = readonly Pick<AgentConversationRow, 'sessionId' | 'provider'>[];
type Todos = readonly Pick<LibraryTodo, 'id' | 'executionQueued' | 'executionSessionId'>[];

/** The asked threads whose place is still needed: the very same list while nothing changed. */
export function settleAskedThreads(
  asked: readonly AskedThread[],
  topics: readonly LibraryChat[],
  conversations: Conversations,
  todos: Todos,
): readonly AskedThread[] {
  const kept = asked.flatMap((thread): AskedThread[] => {
    const { sessionId, provider, marked } = thread;
    const todo = todos.find(({ id }) => id === thread.todo.id);
    if (todo?.executionQueued !== true && marked && sessionId && todo?.executionSessionId !== sessionId)
      return [];
    const isListed = provider
      ? conversations.some((row) => row.sessionId === sessionId)
      : topics.some(({ id }) => id === sessionId);
    if (isListed) return [];
    return [todo?.executionQueued && !marked ? { ...thread, marked: true } : thread];
  });
  return kept.length === asked.length && kept.every((thread, place) => thread === asked[place])
    ? asked
    : kept;
}

/** Whether the list shows an asked thread already: its real row may come before the answer that names it. */
export function askedThreadOnScreen(
  { sessionId, provider, todo }: AskedThread,
  topics: readonly LibraryChat[],
  conversations: Conversations,
): boolean {
  if (sessionId) return false;
  if (!provider) return topics.some(({ todoId }) => todoId === todo.id);
  return provider === 'tovra' && conversations.some((row) => row.provider === 'tovra');
}

export function withAskedThreads(
  topics: readonly LibraryChat[],
  pending: readonly AskedThread[],
): readonly ListedChat[] {
  if (pending.length === 0) return topics;
  return [
    ...topics.filter(({ pinned }) => pinned),
    ...pending.map(placeFor),
    ...topics.filter(({ pinned }) => !pinned),
  ];
}

function placeFor({ todo, provider, at, sessionId }: AskedThread): ListedChat {
  return {
    id: sessionId ?? todo.id,
    title: todo.title,
    createdAt: at,
    updatedAt: at,
    hasMessages: true,
    todoId: todo.id,
    doer: provider,
    asking: provider || !sessionId ? true : undefined,
  };
}
