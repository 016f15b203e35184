/** What the user decides about the work of agents: stop it, go on, answer what it asks, open what it made. */
import { listOf, recordOf, textOf } from '../../../../main/base/values/stored-values.ts';
import type { AgentAnswer } from '../../../../main/conversation/events/agent-request.ts';
import { turnMetadata } from '../../../../main/conversation/events/session-event.ts';
import { Refusal } from '../../server/router.ts';
import { outputAddress } from '../../storage/signed-addresses.ts';
import type { Asked, Routes } from '../call.ts';
import { sessionOf } from '../sessions/sessions.ts';
import { answerRequest, changeTurn, stopTurn, turnEvent } from './agent-turns.ts';

export const agentTasksRoutes = {
  /** With `for`, it makes room for a message that waits behind it. */
  'POST /agents/desktop/tasks/{taskId}/stop': (call) => {
    // The presence of the key decides, not its value. Object() turns a missing body into an empty
    // object, on which "in" would otherwise throw.
    stopTurn(call, call.path.taskId, 'withdraw' in Object(call.body));
    return {};
  },
  'POST /agents/desktop/tasks/{taskId}/remind': (call) => {
    if (!resetTime(call, call.path.taskId)) throw new Refusal(409, 'no_reset_time');
    changeTurn(call, call.path.taskId, { reminder: true });
    return {};
  },
  'POST /agents/desktop/tasks/{taskId}/try-now': (call) => {
    const turn = call.account.turns.find(({ id }) => id === call.path.taskId);
    // Only a turn that is still open and has a known reset time can be hurried.
    if (!turn || !resetTime(call, turn.id)) throw new Refusal(409, 'not_waiting');
    // Makes the next step due at once: workOnConversation holds back only steps whose time lies
    // after now.
    turn.dueAt = call.now;
    return {};
  },
  'POST /agents/desktop/tasks/{taskId}/redeliver': (call) => {
    // Called only for its 404 when no conversation has the task.
    turnEvent(call, call.path.taskId);
    return {};
  },
  'POST /agents/desktop/requests/{requestId}/answer': (call) => {
    const { account, path, body } = call;
    const own = account.ownRequests.find(({ request }) => request.id === path.requestId);
    // A request outside ownRequests belongs to an agent's turn. answerRequest throws if it is
    // closed or the answer doesn't fit. For one of the account's own requests the body isn't read;
    // it just leaves the list.
    if (!own) answerRequest(call, path.requestId, answerIn(body));
    account.ownRequests = account.ownRequests.filter((each) => each !== own);
    return {};
  },
  'GET /agents/desktop/outputs/{outputId}/url': (call) => {
    // Outputs have no index of their own, so this searches the items of every turn in all the
    // account's conversations and takes the first match.
    const output = Object.values(call.account.events)
      .flat()
      .flatMap((event) => listOf(turnMetadata(event)?.items))
      .map((item) => recordOf(recordOf(item).output))
      .find(({ id }) => id === call.path.outputId);
    if (!output) throw new Refusal(404, 'output_not_found');
    // An output without a state counts as pending. The address is added only once it is stored, so
    // a client has to check the state first.
    const state = textOf(output.state) ?? 'pending';
    return { state, ...(state === 'stored' && { url: outputAddress(call, textOf(output.path) ?? '') }) };
  },
} satisfies Partial<Routes>;

/** When the usage limit is over that a task waits for, or ran into: as its turn says, or else as its computer does. */
function resetTime(call: Asked, taskId: string): unknown {
  const { sessionId, event } = turnEvent(call, taskId);
  const turn = recordOf(turnMetadata(event));
  const notices = listOf(turn.items).map((item) => recordOf(recordOf(item).notice));
  const agent = recordOf(sessionOf(call, sessionId).state.agent);
  const computer = call.account.computers.find(({ deviceId }) => deviceId === agent.deviceId);
  // The limit is kept per provider on the computer, so another provider's limit there doesn't
  // count for this task.
  const { limit } = recordOf(recordOf(computer?.providers)[String(agent.provider)]);
  const told = notices.find(({ code }) => code === 'usage_limit');
  // The most specific source wins: the turn's own wait, then its first usage_limit notice, then
  // the computer. The callers refuse when all three are missing.
  return recordOf(turn.wait).resetsAt ?? told?.resetsAt ?? recordOf(limit).resetsAt;
}

/**
 * Brings the body into one of two forms: a chosen option with optional text, or lists of texts by
 * question. The hash is required in both, and an optionId wins if answers are sent as well.
 */
function answerIn(body: object): AgentAnswer {
  const { payloadHash, optionId, text, answers } = recordOf(body);
  if (typeof payloadHash !== 'string') throw new Refusal(400, 'invalid_answer');
  if (typeof optionId === 'string') return { payloadHash, optionId, text: textOf(text) };
  const given = Object.entries(recordOf(answers)).map(([id, texts]) => [id, listOf(texts)]);
  return { payloadHash, answers: Object.fromEntries(given) };
}
