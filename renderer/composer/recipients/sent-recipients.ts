/** To whom a sent message went, as a room shows it. */
import type { ComposedView } from '../../../main/conversation/message/composition.ts';
import type { MessageRecipient, ThreadInfo } from '../../../main/conversation/message/message-envelope.ts';
import type { Who, WhoIs } from './who-is.ts';

/** The names that the threads had when the message was sent, by session id. */
export function mentionNames(composed: ComposedView | undefined): ReadonlyMap<string, string> {
  return new Map(composed?.mentions.flatMap(({ sessionId, name }) => (name ? [[sessionId, name]] : [])));
}

/** A thread that is listed no more keeps the name it had. */
export function nameOfRecipient(
  recipient: Parameters<WhoIs>[0],
  whoIs: WhoIs,
  named?: ReadonlyMap<string, string>,
): Who {
  const who = whoIs(recipient);
  const name = !who.provider && recipient.sessionId && named?.get(recipient.sessionId);
  return name ? { name } : who;
}

export function recipientsShown(to: readonly MessageRecipient[], roomId?: string): MessageRecipient[] {
  return to.filter(({ sessionId }) => sessionId === undefined || sessionId !== roomId);
}

export function mentioned(
  thread: ThreadInfo | undefined,
  composed: ComposedView | undefined,
  roomId?: string,
): MessageRecipient[] {
  if (!thread) return [];
  const writtenIn = thread.by === 'thread' ? undefined : thread.source;
  const writtenHere = writtenIn !== undefined && writtenIn === roomId;
  return writtenHere || composed?.mentions.length ? recipientsShown(thread.to, roomId) : [];
}

export function isNoteToSelf(thread: ThreadInfo | undefined, roomId?: string): boolean {
  if (thread?.by !== 'thread' || thread.author.sessionId !== roomId) return false;
  return thread.to.length > 0 && thread.to.every(({ sessionId }) => sessionId === roomId);
}
