/** When a to-do or a conversation waits for the user: the badge of the application and its pages agree on it. */
import type { LocalRequest } from '../../agents/daemon/core-status.ts';
import type { AgentRequest } from '../../conversation/events/agent-request.ts';
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../library/todos/todo.ts';
import type { TodoReason } from './needs-you-item.ts';

export function waitsOnUser({ state, waitReason }: Pick<LibraryTodo, 'state' | 'waitReason'>): boolean {
  return state === 'waiting' && (waitReason === undefined || waitReason === 'user');
}

export function todoReason(todo: LibraryTodo): TodoReason | undefined {
  if (waitsOnUser(todo)) return 'waiting';
  const { state, executionQueued, lastOutcome, unverifiedSeen } = todo;
  const runs = state === 'working' || state === 'waiting' || executionQueued;
  return state !== 'done' && !runs && lastOutcome === 'unknown' && !unverifiedSeen ? 'unverified' : undefined;
}

/** Raised before their turn has a task. */
export function tasklessRequests(requests: readonly LocalRequest[]): AgentRequest[] {
  return requests.map(({ request }) => request).filter(({ taskId }) => !taskId);
}

/** Such a request makes its conversation ask, too. Tovra's conversations aren't this computer's. */
export function withTasklessRequests(
  rows: readonly AgentConversationRow[],
  localRequests: readonly LocalRequest[],
): readonly AgentConversationRow[] {
  const requests = tasklessRequests(localRequests);
  if (requests.length === 0) return rows;
  return rows.map((row) => {
    if (row.request || row.provider === 'tovra') return row;
    const request = requests.find(({ conversationId }) => conversationId === row.sessionId);
    return request ? { ...row, request, needsYou: 1 } : row;
  });
}
