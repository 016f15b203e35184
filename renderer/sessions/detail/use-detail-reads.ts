/** What a session's page shows besides the session itself. */
import type { TodoState } from '../../../main/library/todos/todo.ts';
import { useApi } from '../../kit/api.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';

const FOLLOW_UP_STATES: TodoState[] = ['open', 'working', 'waiting', 'done'];

export function useFollowUps(sessionId: string) {
  const { library } = useApi();
  return useAsync(() => library.listTodos(FOLLOW_UP_STATES, sessionId), `follow-ups:${sessionId}`, ['todos']);
}

/** What the user typed during the meeting that became the session. */
export function useTypedNotes(sessionId: string): string | undefined {
  const { liveMeeting } = useApi();
  const read = () => liveMeeting.notesForSession(sessionId);
  return useAsync(read, `typed-notes:${sessionId}`, ['sessions']).data ?? undefined;
}
