/** Work that the product's AI does by itself at a time or after an event: scheduled tasks on the wire. */
import type { StoredRecord } from '../../conversation/stored-values.ts';
import { del, get, nothing, patch, post, whole } from './operation.ts';

export interface AutomationRecord extends StoredRecord {
  id: string;
}

export interface AutomationRun extends StoredRecord {
  sessionId?: string;
}

export const automations = {
  listAutomations: get(
    '/agents/scheduled-tasks',
    () => ({}),
    (answer: { tasks: AutomationRecord[] }) => answer.tasks,
  ),
  createAutomation: post('/agents/scheduled-tasks', (input: object) => ({ body: input }), whole<unknown>),
  setAutomationActive: patch(
    '/agents/scheduled-tasks/{taskId}',
    (taskId: string, active: boolean) => ({
      path: { taskId },
      body: { status: active ? 'active' : 'paused' },
    }),
    whole<unknown>,
  ),
  updateAutomation: patch(
    '/agents/scheduled-tasks/{taskId}',
    (taskId: string, change: object) => ({ path: { taskId }, body: change }),
    whole<unknown>,
  ),
  deleteAutomation: del('/agents/scheduled-tasks', (taskId: string) => ({ query: { id: taskId } }), nothing),
  clearEndedAutomations: del(
    '/agents/scheduled-tasks',
    () => ({ query: { status: 'ended' } }),
    (answer?: { deletedIds?: string[] }) => answer?.deletedIds ?? [],
  ),
  tryAutomation: post(
    '/agents/scheduled-tasks/{taskId}/try',
    (taskId: string) => ({ path: { taskId } }),
    (answer: { sessionId: string }) => answer.sessionId,
  ),
  listAutomationRuns: get(
    '/agents/scheduled-tasks/{taskId}/runs',
    (taskId: string) => ({ path: { taskId } }),
    (answer: { runs: AutomationRun[] }) => answer.runs,
  ),
  listSessionAutomationRuns: get(
    '/agents/scheduled-tasks/session-runs',
    (sessionId: string) => ({ query: { sessionId } }),
    (answer: { runs: AutomationRun[] }) => answer.runs,
  ),
};
