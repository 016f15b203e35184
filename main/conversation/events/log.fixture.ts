import type { StoredRecord } from '../../base/values/stored-values.ts';
import { readEvent, type SessionEvent } from './session-event.ts';

/** The time of a test's minute, as events carry it. */
export function minute(count: number): string {
  return new Date(Date.UTC(2026, 2, 2, 9, count)).toISOString();
}

/** The user's message of a task, in an agent conversation. */
export function asked(
  taskId: string,
  at: string,
  task: StoredRecord = {},
  text = `Do ${taskId}`,
): SessionEvent {
  return taskEvent(`${taskId}:user`, at, text, { taskId, role: 'user', ...task });
}

/** The agent's turn of a task. */
export function turned(
  taskId: string,
  at: string,
  task: StoredRecord = {},
  text = `Did ${taskId}`,
): SessionEvent {
  const turn = { taskId, role: 'agent', provider: 'codex', status: 'completed', ...task };
  return taskEvent(`${taskId}:agent`, at, text, turn);
}

function taskEvent(id: string, timestamp: string, text: string, agentTurn: StoredRecord): SessionEvent {
  return event({
    id,
    timestamp,
    content: { role: 'user', parts: [{ text }] },
    customMetadata: { agentTurn },
  });
}

export function event(fields: StoredRecord): SessionEvent {
  const read = readEvent({ id: 'event', author: 'user', timestamp: '', ...fields });
  if (!read) throw new Error('no event');
  return read;
}
