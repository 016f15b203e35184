/**
 * The answers that the user typed into question cards. The log holds them inside the question's own event, so
 * the transcript places each as a line of the user's before the event with which the reply went on.
 */
import { recordOf, textOf, trimmedText } from '../../base/values/stored-values.ts';
import { partsOf, type SessionEvent } from '../events/session-event.ts';
import { requestsOf } from './ask-cards.ts';
import { confirmationTarget, waitsForUser } from './confirmation-call.ts';

export interface AskAnswer {
  id: string;
  text: string;
  /** The index of the event before which the line stands. */
  before: number;
}

const ANSWER_SUFFIX = ':answer';

export function isAskAnswerId(id: string): boolean {
  return id.endsWith(ANSWER_SUFFIX);
}

export function askAnswersOf(events: readonly SessionEvent[]): AskAnswer[] {
  const { confirmedBy, settledAt } = callsOf(events);
  return events.flatMap((event, at) =>
    requestsOf(event).flatMap((request) => {
      const decision = recordOf(request.decision);
      const text = trimmedText(decision.answer);
      const isTyped = request.type === 'ask' && request.status === 'answered' && text !== undefined;
      if (!isTyped || textOf(decision.selectedOption) !== undefined) return [];
      const confirmation = textOf(request.functionCallId) ?? '';
      const before = settledAt.get(confirmedBy.get(confirmation) ?? '');
      if (before === undefined || before <= at) return [];
      return { id: `${event.id || at}:${confirmation}${ANSWER_SUFFIX}`, text, before };
    }),
  );
}

/** Which call each confirmation asks about, and the event that first settled each call. */
function callsOf(events: readonly SessionEvent[]) {
  const confirmedBy = new Map<string, string>();
  const settledAt = new Map<string, number>();
  events.forEach(({ content }, at) => {
    for (const part of partsOf(content)) {
      const call = recordOf(part.functionCall);
      const confirmation = trimmedText(call.id);
      const target = confirmationTarget(trimmedText(call.name), call.args);
      if (confirmation && target) confirmedBy.set(confirmation, target);

      const { id, response } = recordOf(part.functionResponse);
      const settled = trimmedText(id);
      const isSettled = Object.keys(recordOf(response)).length > 0 && !waitsForUser(response);
      if (settled && isSettled && !settledAt.has(settled)) settledAt.set(settled, at);
    }
  });
  return { confirmedBy, settledAt };
}
