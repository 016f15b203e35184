import { recordOf } from '../../base/values/stored-values.ts';
import type { SuggestionInput } from '../../chat/next-message.ts';
import { boundedString, oneOf } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import { MAX_SUGGESTION_INPUT } from '../limits.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Suggestions = typeof IpcInvoke.suggestions;

export interface SuggestionsDeps {
  suggestions: ServiceOf<Suggestions>;
}

export function suggestionsHandlers({ suggestions }: SuggestionsDeps): Handlers<Suggestions> {
  return { nextMessage: handle((exchange) => suggestions.nextMessage(nextMessageInput(exchange))) };
}

function nextMessageInput(value: unknown): SuggestionInput {
  const { kind, turnId, lastUserMessage, reply } = recordOf(value);
  return {
    kind: oneOf(kind, ['agent', 'noriva'], 'kind'),
    turnId: boundedString(turnId, 200, 'turn'),
    lastUserMessage: boundedString(lastUserMessage, MAX_SUGGESTION_INPUT, 'message'),
    reply: boundedString(reply, MAX_SUGGESTION_INPUT, 'reply'),
  };
}
