import type { AnswerOutcome } from '../../../main/agents/messages/agent-send.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { AgentAnswer, AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import { takeChoices } from './questions/question-choice-store.ts';

/**
 * The one way in which a page answers. What was chosen on the request's card is back there if nobody got the answer.
 * `own` requests are the product AI's, which no daemon holds.
 */
export async function answerRequest(
  { agents }: Pick<BridgeObject, 'agents'>,
  sessionId: string,
  { id }: Pick<AgentRequest, 'id'>,
  answer: AgentAnswer,
  own = false,
): Promise<AnswerOutcome> {
  const putBack = takeChoices(id);
  let outcome: AnswerOutcome = 'late';
  try {
    outcome = await (own ? agents.answer(sessionId, id, answer, true) : agents.answer(sessionId, id, answer));
  } finally {
    if (outcome === 'late') putBack();
  }
  return outcome;
}
