/** Small records of agents' work, for the tests of its rules. Import it first: it brings the page's surroundings. */
import type { PlanRecord, PlanRecordStep } from '../../main/agents/messages/plan-record.ts';
import type { AgentRequest } from '../../main/conversation/events/agent-request.ts';
import type { AgentConversationRow } from '../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../main/library/todos/todo.ts';

/**
 * A fixed instant that tests pass as the current time, so edge cases come out the same on each
 * run.
 */
export const NOW = Date.parse('2026-03-10T12:00:00Z');

/**
 * Counts back from NOW: ago(1000) is one second before noon UTC.
 */
export const ago = (ms: number) => new Date(NOW - ms).toISOString();

/**
 * An idle conversation that needs nobody, until the given fields override it.
 */
export function row(fields: Partial<AgentConversationRow> = {}): AgentConversationRow {
  return {
    sessionId: 'thread',
    provider: 'claude',
    title: 'Tides',
    running: false,
    needsYou: 0,
    stopUnconfirmed: false,
    ...fields,
  };
}

/** Its steps are s1, s2 … */
export function plan(steps: Partial<PlanRecordStep>[], fields: Partial<PlanRecord> = {}): PlanRecord {
  // Ids count from 1, so the second step is s2, and a step's own fields are spread last and may
  // replace its id or status.
  const whole = steps.map((step, index) => ({
    id: `s${index + 1}`,
    provider: 'claude',
    status: 'pending',
    ...step,
  }));
  return { id: 'plan', sessionId: 'chat', status: 'running', steps: whole, ...fields };
}

export function request(fields: Partial<AgentRequest> = {}): AgentRequest {
  // The conversationId matches the default sessionId of row.
  const ids = { id: 'request', conversationId: 'thread', taskId: 'task', payloadHash: 'hash' };
  return { ...ids, kind: 'permission', title: 'Run a command', payload: 'npm test', options: [], ...fields };
}

/**
 * An open entry that isn't queued to run, unless the fields say otherwise.
 */
export function todo(fields: Partial<LibraryTodo> = {}): LibraryTodo {
  return { id: 'todo', title: 'Buy rope', state: 'open', executionQueued: false, ...fields };
}
