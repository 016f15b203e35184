import type { AnswerOutcome } from '../../../main/agents/messages/agent-send.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { AgentAnswer, AgentRequest } from '../../../main/conversation/events/agent-request.ts';

/** The one way in which a page answers. `own` requests are the product AI's, which no daemon holds. */
export function answerRequest(
  { agents }: Pick<BridgeObject, 'agents'>,
  sessionId: string,
  { id }: Pick<AgentRequest, 'id'>,
  answer: AgentAnswer,
  own = false,
): Promise<AnswerOutcome> {
  return own ? agents.answer(sessionId, id, answer, true) : agents.answer(sessionId, id, answer);
}
