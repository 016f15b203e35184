/** The messages to the product AI that it has not answered yet. */
import type { StoredRecord } from '../../../../main/base/values/stored-values.ts';
import type { ChatQueueTask } from '../../../../main/conversation/events/chat-queue-task.ts';
import { endsTurn } from '../../../../main/conversation/events/open-turns.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { putRow, rowWith } from '../rows.ts';
import { endRun } from './noriva-runs.ts';

/** A task stays when it is over, so that a message which is sent again is known again. */
export interface StoredChatTask extends ChatQueueTask {
  sessionId: string;
  /** The user has asked to stop it while it ran. */
  isStopped?: true;
  /** What the update about its last change says besides. */
  news?: StoredRecord;
}

export const chatQueueRoutes = {
  'GET /agents/session-queue/tasks': ({ account, query }) => ({
    /** Every change of the account has a later time, so this never falls. */
    version: Date.parse(account.changedAt),
    tasks: account.chatTasks.filter(
      ({ sessionId, status }) => sessionId === query.sessionId && !endsTurn(status),
    ),
  }),
  'GET /agents/session-queue/tasks/{taskId}': (call) => taskOf(call, call.path.taskId, call.query.sessionId),
  'DELETE /agents/session-queue/tasks/{taskId}': (call) => {
    const task = taskOf(call, call.path.taskId, call.query.sessionId);
    if (task.status === 'running') throw new Refusal(409, 'TASK_RUNNING');
    if (task.status === 'queued') changeTask(call, task, { status: 'aborted', steer: undefined });
    return { task };
  },
  /** An answer that is being given ends at its next beat. */
  'POST /agents/session-queue/tasks/{taskId}/stop': (call) => {
    const task = taskOf(call, call.path.taskId, call.query.sessionId);
    const run = call.account.norivaRuns.find(({ taskId }) => taskId === task.id);
    if (run) endRun(call, run, 'stopped');
    else if (task.status === 'running') changeTask(call, task, { isStopped: true });
    else if (task.status === 'queued') changeTask(call, task, { status: 'aborted', steer: undefined });
    return { status: task.status === 'queued' ? 'deleted' : 'stopped' };
  },
} satisfies Partial<Routes>;

export function changeTask(
  { account, stamp }: Asked,
  { id }: { id: string },
  changes: Partial<StoredChatTask>,
): void {
  stamp();
  putRow(account.chatTasks, { ...rowWith(account.chatTasks, id), news: undefined, ...changes });
}

function taskOf({ account }: Asked, taskId: string, sessionId: string): StoredChatTask {
  const task = account.chatTasks.find((each) => each.id === taskId && each.sessionId === sessionId);
  if (!task) throw new Refusal(404, 'TASK_NOT_FOUND');
  return task;
}
