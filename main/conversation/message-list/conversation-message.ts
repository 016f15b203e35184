import { instantOf } from '../../base/values/instants.ts';
import type { AskPrompt } from '../cards/ask-cards.ts';
import type { RequestDecision } from '../events/agent-request.ts';
import { type AgentTurn, turnPlace } from '../events/agent-turn.ts';
import type { ReplyRating } from '../events/reply-rating.ts';
import type { FollowLine } from '../message/follow-line.ts';
import type { FileReference } from '../message/handed-context.ts';
import type { MessageEnvelope, MessageRecipient, ReadStamps } from '../message/message-envelope.ts';
import type { QuoteExcerpt, ReplyReference } from '../message/message-reference.ts';

export interface UserMessage extends MessageEnvelope {
  kind: 'user';
  id: string;
  taskId: string;
  /** As shown; empty for a message of files only. */
  text: string;
  /** ISO time; empty when unknown. */
  createdAt: string;
  /** The product AI wrote it. */
  actor?: 'noriva';
  /** On the product AI's own lines: the question it asked. */
  ask?: AskPrompt;
  /** Spoken into the ring. */
  ring?: true;
  attachments?: FileReference[];
  /** The hand-off brief that went with it. */
  brief?: string;
  /** The message is a quiet line, not words of the user. */
  follow?: FollowLine;
  messageId?: string;
  replyTo?: ReplyReference;
  replyBasis?: 'notes';
  /** Why a chain of automatic turns held or stopped it. */
  chain?: string;
  /** Kept by this computer and not answered yet. */
  pending?: true;
  /** Goes again by itself when the connection is back. */
  goesAgain?: true;
  /** Whom it did not reach, and the conversations for which a retry is offered. */
  failed?: { to: MessageRecipient[]; retry: string[] };
  /** On a message that a turn ended without reading: when it was sent, and what it quoted. */
  at?: string;
  quote?: QuoteExcerpt;
}

export interface AgentMessage {
  kind: 'agent';
  id: string;
  turn: AgentTurn;
  rating?: ReplyRating;
  readBy?: ReadStamps;
  editedAt?: string;
  /** The conversations to which this turn's answer was sent back. */
  sentBack?: string[];
}

/** One row of an agent conversation. */
export type ConversationMessage = UserMessage | AgentMessage;

/** Begins the ids of messages that the stored log doesn't have yet. */
export const SENDING = 'send:';

/** Begins the ids of messages that were read from this computer only: nobody else can have them. */
export const LOCAL_TURN = 'local:';

export function turnsOf(messages: readonly ConversationMessage[]): AgentTurn[] {
  return messages.flatMap((message) => (message.kind === 'agent' ? message.turn : []));
}

/** How a request was settled. */
export function decisionsOn(messages: readonly ConversationMessage[], requestId: string): RequestDecision[] {
  return turnsOf(messages)
    .flatMap(({ items }) => items)
    .flatMap((item) => (item.type === 'notice' && item.notice.decision) || [])
    .filter((decision) => decision.requestId === requestId);
}

/**
 * The turn that says how the conversation stands: the last that is live or not stored yet, else the one that
 * ended last. A turn without an end counts as ended when the message before it was sent.
 */
export function newestTurn(messages: readonly ConversationMessage[]): AgentTurn | undefined {
  let newest: AgentTurn | undefined;
  let newestPlace = Number.NEGATIVE_INFINITY;
  let sentAt = 0;
  for (const message of messages) {
    if (message.kind === 'user') {
      sentAt = instantOf(message.createdAt) || sentAt;
      continue;
    }
    const place = message.id.startsWith(SENDING) ? Number.POSITIVE_INFINITY : turnPlace(message.turn, sentAt);
    if (place >= newestPlace) {
      newest = message.turn;
      newestPlace = place;
    }
  }
  return newest;
}
