/** Finds who works on a to-do, among thousands of threads. */
import { useMemo } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { useAgentsStatus } from '../../kit/status/agents.ts';
import { computerName } from '../../kit/threads/computer-name.ts';
import { useNorivaChatOf } from '../../kit/threads/noriva-chat-of.ts';
import { type TodoChat, todoChatOf } from '../../work/todo-chat/todo-chat.ts';

export type ChatOfTodo = (todo: LibraryTodo) => TodoChat | undefined;

export function useChatOfTodo(conversations: readonly AgentConversationRow[]): ChatOfTodo {
  const agents = useAgentsStatus();
  const norivaChatOf = useNorivaChatOf();
  const byId = useMemo(() => new Map(conversations.map((row) => [row.sessionId, row])), [conversations]);
  return useMemo(() => {
    const computerOf = ({ deviceId }: AgentConversationRow) => computerName(agents, deviceId);
    return (todo) => {
      const thread = byId.get(todo.executionSessionId ?? '');
      return todoChatOf(todo, thread ? [thread] : [], norivaChatOf, computerOf);
    };
  }, [agents, norivaChatOf, byId]);
}
