/**
 * Messages that a conversation sent to others and that its own log doesn't show yet. One message may go to
 * several conversations, each with a kept write of its own: together they are one line.
 */
import { present } from '../../base/values/stored-values.ts';
import type { MessageRecipient } from '../message/message-envelope.ts';
import type { ConversationMessage, UserMessage } from './conversation-message.ts';
import { type AgentSend, type ChatSend, messageIdOf, type ThreadStart } from './kept-writes.ts';

export interface OutgoingEcho {
  messageId: string;
  /** The conversation that sent it. */
  source: string;
  text: string;
  /** ISO time. */
  at: string;
  to: MessageRecipient[];
  failed?: true;
  failedTo?: MessageRecipient[];
  /** The conversations for which a retry is offered. */
  retry?: string[];
}

interface AddressedWrite {
  messageId: string;
  text: string;
  at: string;
  to: MessageRecipient;
  failed: boolean;
  retryable: boolean;
}

export function outgoingOf(
  here: string,
  sends: readonly AgentSend[],
  starts: readonly ThreadStart[],
  chatSends: readonly ChatSend[] = [],
): OutgoingEcho[] {
  const echoes = new Map<string, OutgoingEcho>();
  for (const write of [
    ...sentToAgents(here, sends),
    ...startedThreads(here, starts),
    ...sentToChats(here, chatSends),
  ]) {
    const { messageId, text, at } = write;
    const echo = echoes.get(messageId) ?? { messageId, source: here, text, at, to: [] };
    echoes.set(messageId, withAddressee(echo, write));
  }
  return [...echoes.values()];
}

function sentToAgents(here: string, sends: readonly AgentSend[]): AddressedWrite[] {
  return sends
    .filter(({ body }) => body.sourceSessionId === here && body.sessionId !== here)
    .map((send) => ({
      messageId: messageIdOf(send),
      text: send.body.text,
      at: send.at,
      to: { sessionId: send.body.sessionId },
      failed: send.failure !== undefined,
      retryable: true,
    }));
}

function startedThreads(here: string, starts: readonly ThreadStart[]): AddressedWrite[] {
  return starts
    .filter(({ body }) => body.parent === here && !body.deleting)
    .map(({ at, failure, body }) => ({
      messageId: body.messageId,
      text: body.words,
      at,
      to: body.created ? { sessionId: body.created } : { provider: body.provider },
      failed: failure !== undefined,
      retryable: false,
    }));
}

function sentToChats(here: string, sends: readonly ChatSend[]): AddressedWrite[] {
  return sends.flatMap(({ at, failure, body: { source, sessionId, text } }) => {
    if (source?.sessionId !== here || sessionId === here) return [];
    const failed = failure !== undefined;
    return { messageId: source.messageId, text, at, to: { sessionId }, failed, retryable: false };
  });
}

function withAddressee(echo: OutgoingEcho, { to, failed, retryable }: AddressedWrite): OutgoingEcho {
  const addressed = { ...echo, to: withRecipient(echo.to, to) };
  if (!failed) return addressed;
  const retry = retryable && to.sessionId ? [...(echo.retry ?? []), to.sessionId] : echo.retry;
  return present({ ...addressed, failed: true, failedTo: [...(echo.failedTo ?? []), to], retry });
}

/** A thread that is still being started is known by its agent alone, so a later start stands in its place. */
function withRecipient(recipients: readonly MessageRecipient[], added: MessageRecipient): MessageRecipient[] {
  const others = recipients.filter((recipient) => !isSameRecipient(recipient, added));
  const isListed = added.sessionId !== undefined && others.length < recipients.length;
  return isListed ? [...recipients] : [...others, added];
}

function isSameRecipient(one: MessageRecipient, other: MessageRecipient): boolean {
  return one.sessionId === other.sessionId && one.provider === other.provider;
}

/** Marks the first message that the log shows for an echo with whom it did not reach. */
export function withFailedSend(messages: ConversationMessage[], echo: OutgoingEcho): void {
  const at = messages.findIndex((message) => message.kind === 'user' && message.messageId === echo.messageId);
  const message = messages[at];
  if (message?.kind !== 'user') return;
  const { thread } = message;
  const missing = echo.to.filter((to) => !thread?.to.some((recipient) => isSameRecipient(recipient, to)));
  messages[at] = present<UserMessage>({
    ...message,
    thread: thread && { ...thread, to: [...thread.to, ...missing] },
    failed: failedSend(echo),
  });
}

export function failedSend({ failedTo = [], retry = [] }: OutgoingEcho): UserMessage['failed'] {
  return { to: failedTo, retry };
}
