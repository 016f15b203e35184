/** A message that goes to other threads also stands in the one that it was written in, and is answered there. */
import { randomUUID } from 'node:crypto';
import {
  listOf,
  present,
  recordOf,
  type StoredRecord,
  textOf,
} from '../../../../main/base/values/stored-values.ts';
import { turnMetadata } from '../../../../main/conversation/events/session-event.ts';
import type { Asked } from '../call.ts';
import { addEvent, changeEvent, eventsOf, words } from './events.ts';
import { sessionOf } from './sessions.ts';

/**
 * One message on its way to one recipient. A message to two threads makes two of these, with the
 * same source and message id.
 */
export interface Crossing {
  source: string;
  messageId: string;
  recipient: string;
}

/** Nothing for a message that stays in its own thread. */
export function crossingOf(source: unknown, messageId: unknown, recipient: string): Crossing | undefined {
  // A message without a source or an id has nowhere to be shown, and one to its own thread stands
  // there already.
  if (typeof source !== 'string' || typeof messageId !== 'string' || source === recipient) return undefined;
  return { source, messageId, recipient };
}

/** Once, however many get it. */
export function showInSource(asked: Asked, crossing: Crossing, text: string, carried: StoredRecord): void {
  const { source, messageId, recipient } = crossing;
  if (!hasSource(asked, crossing)) return;
  // The message id is also the event's id, which is how a call for the next recipient finds what
  // the first one added. After "a" and then "b", one event stands there with both in its list.
  const shown = eventsOf(asked, source).find(({ id }) => id === messageId);
  const held = shown && turnMetadata(shown);
  const to = [...listOf(held?.to), { sessionId: recipient }];
  const { composition, attachments } = carried;
  const task = { taskId: messageId, role: 'user', clientMessageId: messageId, messageId };
  // The order matters: what the event already holds wins over the values given now, and the longer
  // list of recipients wins over the held one.
  const agentTurn = present({ ...task, authorKind: 'user', source, composition, attachments, ...held, to });
  const message = { id: messageId, author: asked.person.id, content: words(text) };
  // Only the metadata is changed, so the words of the first call stay.
  if (shown) changeEvent(asked, source, messageId, { customMetadata: { agentTurn } });
  else addEvent(asked, source, { ...message, customMetadata: { agentTurn } });
}

/**
 * Each answer gets a new id and so an event of its own. It counts as the user's by role and
 * author, and only the turn's author tells which thread it came from.
 */
export function answerInSource(asked: Asked, crossing: Crossing, text: string): void {
  const { source, recipient } = crossing;
  if (!hasSource(asked, crossing)) return;
  // A recipient without an agent in its state is answered for by the product AI.
  const provider = textOf(recordOf(sessionOf(asked, recipient).state.agent).provider) ?? 'noriva';
  const messageId = randomUUID();
  const replyTo = { messageId: crossing.messageId, author: 'user' };
  const agentTurn = {
    taskId: messageId,
    role: 'user',
    messageId,
    authorKind: 'thread',
    author: { sessionId: recipient, provider },
    to: [{ sessionId: source }],
    copy: 'answer',
    replyTo,
  };
  addEvent(asked, source, {
    author: asked.person.id,
    content: words(text),
    customMetadata: { agentTurn, replyTo },
  });
}

/**
 * Checked before anything is written, because asking for the events of an unknown session would
 * start a log for it.
 */
function hasSource({ account }: Asked, { source }: Crossing): boolean {
  return account.sessions.some(({ id }) => id === source);
}
