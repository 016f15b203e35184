/** The places that the sidebar holds for the threads of to-dos, from the click until the thread is listed. */
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AskedThread } from '../../kit/threads/asked-threads.ts';
import type { NamedTodo, ShellStore } from '../state/shell-state.ts';

export function askedPlaces(state: ShellStore) {
  const change = (how: (asked: readonly AskedThread[]) => AskedThread[]) =>
    state.change(({ asked }) => ({ asked: how(asked) }));
  const without = (todoId: string, asked: readonly AskedThread[]) =>
    asked.filter(({ todo }) => todo.id !== todoId);

  return {
    askThread({ id, title }: NamedTodo, provider?: ConversationProvider) {
      change((asked) => [
        ...without(id, asked),
        { todo: { id, title }, provider, at: new Date().toISOString() },
      ]);
    },
    forgetThread: (todoId: string) => change((asked) => without(todoId, asked)),
    nameThread(todoId: string, sessionId: string, provider?: ConversationProvider) {
      change((asked) =>
        asked.map((thread) =>
          thread.todo.id === todoId
            ? { ...thread, sessionId, provider: provider ?? thread.provider }
            : thread,
        ),
      );
    },
  };
}
