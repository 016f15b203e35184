import {
  eventText,
  isUserAuthor,
  partsOf,
  type SessionEvent,
} from '../../conversation/events/session-event.ts';
import type { ChatDetail } from '../records/session-detail.ts';
import { runKeyOf, turnText } from '../transcript/event-facts.ts';
import type { TranscriptTurn } from '../transcript/transcript-turn.ts';
import { workCardOf } from '../transcript/work-card.ts';

/** The exchange with which a chat ends, when the product AI has said all it had to say in it. */
export function finishedChatTurn(
  events: readonly SessionEvent[],
  turns: readonly TranscriptTurn[],
): ChatDetail['lastTurn'] {
  const last = events.at(-1);
  const id = turns.at(-1)?.reply?.taskId;
  if (!last || !isFinishedReply(last) || !id) return undefined;
  const run = runKeyOf(last);
  const askedAt = events.findLastIndex((event) => isUserAuthor(event.author) && turnText(event) !== '');
  const asked = events[askedAt];
  if (!asked || runKeyOf(asked) !== run) return undefined;
  const reply = events
    .slice(askedAt + 1)
    .filter((event) => runKeyOf(event) === run && !isUserAuthor(event.author) && !workCardOf(event))
    .map(turnText)
    .filter(Boolean)
    .join('\n\n');
  return reply ? { id, lastUserMessage: turnText(asked), reply } : undefined;
}

function isFinishedReply({ author, partial, errorCode, customMetadata, content }: SessionEvent): boolean {
  if (partial || errorCode || isUserAuthor(author) || customMetadata?.cutOffByError === true) return false;
  return (
    !partsOf(content).some((part) => part.functionCall || part.functionResponse) && eventText(content) !== ''
  );
}
