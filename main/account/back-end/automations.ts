/** Work that the product's AI does by itself at a time or after an event: scheduled tasks on the wire. */
import type {
  AutomationInput,
  AutomationPatch,
  AutomationRun,
  AutomationTask,
  SessionRun,
} from '../../agents/automations/automation.ts';
import { del, get, nothing, patch, post, whole } from './operation.ts';

/**
 * Several entries share a path and differ in what they send. `deleteAutomation` and
 * `clearEndedAutomations` are the same DELETE, one with `id` and the other with `status=ended`, so
 * the query alone decides whether one task or the ended ones go. `setAutomationActive` is the
 * PATCH of `updateAutomation` with a boolean turned into "active" or "paused". Where the answer
 * wraps a list or an id, the reader unwraps it, and clearing gives an empty list when the answer
 * or its `deletedIds` is missing.
 */
export const automations = {
  listAutomations: get(
    '/agents/scheduled-tasks',
    () => ({}),
    (answer: { tasks: AutomationTask[] }) => answer.tasks,
  ),
  createAutomation: post(
    '/agents/scheduled-tasks',
    (input: AutomationInput) => ({ body: input }),
    whole<AutomationTask>,
  ),
  setAutomationActive: patch(
    '/agents/scheduled-tasks/{taskId}',
    (taskId: string, active: boolean) => ({
      path: { taskId },
      body: { status: active ? 'active' : 'paused' },
    }),
    whole<AutomationTask>,
  ),
  updateAutomation: patch(
    '/agents/scheduled-tasks/{taskId}',
    (taskId: string, change: AutomationPatch) => ({ path: { taskId }, body: change }),
    whole<AutomationTask>,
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
    (answer: { runs: SessionRun[] }) => answer.runs,
  ),
};
