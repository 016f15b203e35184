/** An event with what the rules for rows ask of it again and again, read once. */
import {
  type ApprovalCard,
  type AskPrompt,
  approvalsOf,
  askOf,
} from '../../../conversation/cards/ask-cards.ts';
import { type AuthorizationCard, authorizationsOf } from '../../../conversation/cards/authorization-card.ts';
import { isUserAuthor, type SessionEvent } from '../../../conversation/events/session-event.ts';
import { turnText } from '../event-facts.ts';
import { type WorkCard, workCardOf } from '../work-card.ts';

export interface LogLine {
  event: SessionEvent;
  index: number;
  text: string;
  isUser: boolean;
  card: WorkCard | undefined;
  ask: AskPrompt | undefined;
  authorizations: AuthorizationCard[];
  approvals: ApprovalCard[];
}

/** Only chats have cards that wait for the user. */
export function logLine(event: SessionEvent, index: number, isChat: boolean): LogLine {
  const isUser = isUserAuthor(event.author);
  const mayAsk = isChat && !event.partial;
  return {
    event,
    index,
    text: turnText(event),
    isUser,
    card: workCardOf(event),
    ask: mayAsk ? askOf(event) : undefined,
    authorizations: mayAsk && !isUser ? authorizationsOf(event) : [],
    approvals: mayAsk && !isUser ? approvalsOf(event) : [],
  };
}

/**
 * Whether a line is a reply. Only the plain "user" never replies: in a recording, an account's own lines count like
 * everybody's.
 */
export function isReply({ text, event }: LogLine): boolean {
  return text !== '' && event.author !== 'user';
}
