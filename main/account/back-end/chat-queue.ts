/** The messages to the product's AI that a chat has not answered yet. */
import { numberOf, readAll, recordOf } from '../../base/values/stored-values.ts';
import { type ChatQueueTask, queueTask } from '../../conversation/events/chat-queue-task.ts';
import { del, get, post } from './operation.ts';
import { isStatus } from './quarro-api-error.ts';

export interface ChatTaskList {
  /** Rises with every change of the queue. */
  version: number;
  tasks: ChatQueueTask[];
}

export const chatQueue = {
  listChatQueue: get(
    '/agents/session-queue/tasks',
    (sessionId: string) => ({ query: { sessionId } }),
    (answer: unknown): ChatTaskList => {
      const { version, tasks } = recordOf(answer);
      return { version: numberOf(version) ?? 0, tasks: readAll(tasks, queueTask) };
    },
  ),
  isChatTaskKnown: get(
    '/agents/session-queue/tasks/{taskId}',
    (sessionId: string, taskId: string) => ({ path: { taskId }, query: { sessionId } }),
    () => true,
    (failure) => {
      if (isStatus(failure, 404)) return false;
      throw failure;
    },
  ),
  /** The task's status when it was taken from the queue, or why it could not be. */
  deleteChatTask: del(
    '/agents/session-queue/tasks/{taskId}',
    (sessionId: string, taskId: string) => ({ path: { taskId }, query: { sessionId } }),
    (answer?: { task?: { status?: unknown } }) => {
      const status = answer?.task?.status;
      return typeof status === 'string' ? status : 'completed';
    },
    (failure) => {
      if (isStatus(failure, 409)) return 'running';
      if (isStatus(failure, 404)) return 'completed';
      throw failure;
    },
  ),
  /** "deleted" when the task had not begun. */
  stopChatTask: post(
    '/agents/session-queue/tasks/{taskId}/stop',
    (sessionId: string, taskId: string) => ({ path: { taskId }, query: { sessionId } }),
    (answer: { status: string }) => answer.status,
  ),
};
