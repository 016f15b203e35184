/** The messages to the product AI that it has not answered yet. */
import type { ChatQueueTask } from '../../../main/conversation/events/chat-queue-task.ts';
import { Refusal } from '../server/router.ts';
import type { Asked, Routes } from './call.ts';
import { endRun } from './noriva-runs.ts';
import { dropRow } from './rows.ts';

/**
 * A task is looked up by its id and this session together.
 */
export interface StoredChatTask extends ChatQueueTask {
  sessionId: string;
}

export const chatQueueRoutes = {
  'GET /agents/session-queue/tasks': ({ account, query }) => ({
    /** Every change of the account has a later time, so this never falls. */
    version: Date.parse(account.changedAt),
    tasks: account.chatTasks.filter(({ sessionId }) => sessionId === query.sessionId),
  }),
  'GET /agents/session-queue/tasks/{taskId}': (call) => taskOf(call, call.path.taskId, call.query.sessionId),
  'DELETE /agents/session-queue/tasks/{taskId}': (call) => {
    const task = taskOf(call, call.path.taskId, call.query.sessionId);
    // Checked before anything is touched, so a refused request leaves the task in the queue. A
    // running task has to be stopped instead.
    if (task.status === 'running') throw new Refusal(409, 'TASK_RUNNING');
    dropRow(call.account.chatTasks, task.id);
    // The list's version is made from the time set here, so readers notice that the task is gone.
    call.stamp();
    return { task: { ...task, status: 'deleted' } };
  },
  'POST /agents/session-queue/tasks/{taskId}/stop': (call) => {
    // The status is taken before the run ends and the row is dropped, because the answer tells
    // what the task was: "stopped" if it was running, "deleted" otherwise.
    const { id, status } = taskOf(call, call.path.taskId, call.query.sessionId);
    const run = call.account.norivaRuns.find(({ taskId }) => taskId === id);
    if (run) endRun(call, run, 'stopped');
    dropRow(call.account.chatTasks, id);
    call.stamp();
    return { status: status === 'running' ? 'stopped' : 'deleted' };
  },
} satisfies Partial<Routes>;

/**
 * A task that exists in another session is refused just like an unknown one.
 */
function taskOf({ account }: Asked, taskId: string, sessionId: string): StoredChatTask {
  const task = account.chatTasks.find((each) => each.id === taskId && each.sessionId === sessionId);
  if (!task) throw new Refusal(404, 'TASK_NOT_FOUND');
  return task;
}
