/** What agents were asked to do, what they ask in turn, and what they made. */
import { get, nothing, post, whole } from './operation.ts';

export const agentTasks = {
  stopAgentTask: post(
    '/agents/desktop/tasks/{taskId}/stop',
    (taskId: string, options?: { withdraw: true } | { for: string }) => ({ path: { taskId }, body: options }),
    nothing,
  ),
  remindAgentTask: post(
    '/agents/desktop/tasks/{taskId}/remind',
    (taskId: string) => ({ path: { taskId } }),
    nothing,
  ),
  tryNowAgentTask: post(
    '/agents/desktop/tasks/{taskId}/try-now',
    (taskId: string) => ({ path: { taskId } }),
    nothing,
  ),
  redeliverAgentTask: post(
    '/agents/desktop/tasks/{taskId}/redeliver',
    (taskId: string) => ({ path: { taskId } }),
    nothing,
  ),
  answerAgentRequest: post(
    '/agents/desktop/requests/{requestId}/answer',
    (requestId: string, answer: object) => ({ path: { requestId }, body: answer }),
    nothing,
  ),
  getAgentOutputUrl: get(
    '/agents/desktop/outputs/{outputId}/url',
    (outputId: string) => ({ path: { outputId } }),
    /** `state` is "stored" when the back end holds a copy. */
    whole<{ state: string; url?: string }>,
  ),
};
