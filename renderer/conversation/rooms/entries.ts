/*
 * Turns the messages of one agent conversation into the entries its room works with. The agent's
 * own messages get `self` as author; the others go through `entryOfMessage`, which finds out
 * whether another thread, the product AI or the user wrote them. Turns with a local id are left
 * out. `recipientIds` also serves the chat with the product AI, so both kinds of room read
 * recipients alike.
 */
import { present } from '../../../main/base/values/stored-values.ts';
import type { ThreadInfo } from '../../../main/conversation/message/message-envelope.ts';
import {
  type ConversationMessage,
  LOCAL_TURN,
  type UserMessage,
} from '../../../main/conversation/message-list/conversation-message.ts';
import { NORIVA, type RoomEntry } from './room.ts';

/** The messages of the agent conversation `self`, as its room sees them. */
export function entriesOf(messages: readonly ConversationMessage[], self: string): RoomEntry[] {
  return messages.flatMap((message) => {
    const { id, readBy, editedAt } = message;
    if (message.kind === 'agent') return present({ id, author: self, readBy, editedAt });
    return id.startsWith(LOCAL_TURN) ? [] : entryOfMessage(message, self);
  });
}

/**
 * A thread's authorship goes before the product AI's, and an entry with neither has no author,
 * which stands for the user.
 */
function entryOfMessage(message: UserMessage, self: string): RoomEntry {
  const { id, thread, readBy, editedAt, replyTo } = message;
  const byThread = thread?.by === 'thread' ? thread : undefined;
  const byNoriva = !byThread && (thread?.by === 'noriva' || message.actor === 'noriva');
  // Where the product AI spoke from. It is passed on as `from` only if it differs from `self`, so
  // that `answeredBy` can credit the reply to that thread.
  const source = thread?.by === 'thread' ? undefined : thread?.source;
  // A message that came in from another conversation. If it names no recipient, it is taken as
  // addressed to `self`.
  const isInto = byThread !== undefined && byThread.author.sessionId !== self;
  const named = recipientIds(thread);
  return present<RoomEntry>({
    id,
    messageId: thread?.messageId ?? message.messageId,
    author: byNoriva ? NORIVA : byThread?.author.sessionId,
    to: isInto && named.length === 0 ? [self] : named,
    only: isInto || undefined,
    from: byNoriva && source !== self ? source : undefined,
    answer: (byThread && replyTo && !byThread.needsReply) || undefined,
    replyTo: replyTo?.messageId,
    at: message.createdAt || undefined,
    readBy,
    editedAt,
  });
}

/**
 * Recipients without a session id are skipped, so the list can be shorter than `to`; without a
 * thread it is empty.
 */
export function recipientIds(thread: ThreadInfo | undefined): string[] {
  return thread?.to.flatMap(({ sessionId }) => sessionId ?? []) ?? [];
}
