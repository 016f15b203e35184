/** What agents were asked to do, what they ask in turn, and what they made. */
import { get, post, whole } from './operation.ts';

export const agentTasks = {
  stopAgentTask: post(
    '/agents/desktop/tasks/{taskId}/stop',
    (taskId: string, options?: { withdraw: true } | { for: string }) => ({ path: { taskId }, body: options }),
    whole<unknown>,
  ),
  remindAgentTask: post(
    '/agents/desktop/tasks/{taskId}/remind',
    (taskId: string) => ({ path: { taskId } }),
    whole<unknown>,
  ),
  tryNowAgentTask: post(
    '/agents/desktop/tasks/{taskId}/try-now',
    (taskId: string) => ({ path: { taskId } }),
    whole<unknown>,
  ),
  redeliverAgentTask: post(
    '/agents/desktop/tasks/{taskId}/redeliver',
    (taskId: string) => ({ path: { taskId } }),
    whole<unknown>,
  ),
  answerAgentRequest: post(
    '/agents/desktop/requests/{requestId}/answer',
    (requestId: string, answer: object) => ({ path: { requestId }, body: answer }),
    whole<unknown>,
  ),
  getAgentOutputUrl: get(
    '/agents/desktop/outputs/{outputId}/url',
    (outputId: string) => ({ path: { outputId } }),
    /** `state` is "stored" when the back end holds a copy. */
    whole<{ state: string; url?: string }>,
  ),
};
