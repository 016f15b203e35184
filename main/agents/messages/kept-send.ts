/** What is read from a message that waits in the outbox: what is posted for it, and what a failure means for it. */
import type { AgentMessage } from '../../account/back-end/agent-conversations.ts';
import { isStatus, isTurnedDown, refusalCode } from '../../account/back-end/quarro-api-error.ts';
import type { LocalStore } from '../../account/stores/local-store.ts';
import { failureOf, heldWrite, pendingWrites } from '../../account/stores/outbox-writes.ts';
import { present } from '../../base/values/stored-values.ts';
import type { ContextPart, MessageComposition } from '../../conversation/message/composition.ts';
import {
  type AgentSend,
  type KeptAttachment,
  messageIdOf,
  type WriteFailure,
} from '../../conversation/message-list/kept-writes.ts';

/** The computer had the words and didn't say what it made of them. */
export const MAY_HAVE_LANDED: readonly unknown[] = ['device_timeout', 'device_failed'];

export function heldSend(store: LocalStore, key: string): AgentSend | undefined {
  const write = heldWrite(store, key);
  return write?.kind === 'agent' ? write : undefined;
}

/** Oldest first. */
export function sendsTo(store: LocalStore, sessionId: string): AgentSend[] {
  return pendingWrites(store, 'agent').filter(({ body }) => body.sessionId === sessionId);
}

/** A composition names everything that goes along, so nothing of that is sent beside it. */
export function messageFor(send: AgentSend): AgentMessage {
  const { text, interject, brief, sourceSessionId, thread, composition, mode } = send.body;
  const { attachments, replyTo, todo, sources } = send.body;
  const beside = composition
    ? {}
    : { attachmentIds: attachments?.map(({ id }) => id), replyTo, todo: todo && { id: todo.id }, sources };
  const clientMessageId = messageIdOf(send);
  return present({
    clientMessageId,
    text,
    interject,
    brief,
    sourceSessionId,
    thread,
    composition,
    mode,
    ...beside,
  });
}

/** The composition with a part for each of these files that the back end has and it doesn't name yet. */
export function withAttachments(
  composition: MessageComposition,
  attachments: readonly Pick<KeptAttachment, 'id' | 'from'>[],
): MessageComposition {
  const named = composition.parts.flatMap((part) => (part.kind === 'context' ? part.id : []));
  const added = attachments
    .filter(({ id, from }) => !from && !named.includes(id))
    .map(({ id }): ContextPart => ({ kind: 'context', type: 'attachment', id }));
  return { ...composition, parts: [...composition.parts, ...added] };
}

/** What may have set an agent to work already is "unconfirmed": only the user sends that again. */
export function failureOfSend({ body }: AgentSend, error: unknown): WriteFailure {
  const code = refusalCode(error);
  if (isStatus(error, 409) && code === 'context_incomplete') return 'refused';
  if (body.review && !isTurnedDown(error)) return 'unconfirmed';
  if (body.interject && MAY_HAVE_LANDED.includes(code)) return 'unconfirmed';
  return failureOf(error);
}
