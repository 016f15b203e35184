/**
 * An agent conversation as people read it: the stored log, the messages that this computer still keeps, and
 * those that went from here to other conversations, in one list.
 */
import { present, unlessEmpty } from '../../base/values/stored-values.ts';
import type { SessionEvent } from '../events/session-event.ts';
import { composedView } from '../message/composition.ts';
import { sentFiles } from '../message/handed-context.ts';
import type { ConversationAgent } from '../threads/agent-providers.ts';
import {
  type AgentMessage,
  type ConversationMessage,
  SENDING,
  type UserMessage,
} from './conversation-message.ts';
import { type Scan, scan, type TaskMessages } from './event-scan.ts';
import { addSteer } from './kept-sends.ts';
import { type AgentSend, messageIdOf, steerItemId } from './kept-writes.ts';
import { inOrder, unsentTurn, withoutMirrors, withUnreadSteers } from './message-order.ts';
import { failedSend, type OutgoingEcho, withFailedSend } from './outgoing-echoes.ts';

/**
 * The log is put in order first. Echoes and then sends are appended or merged into lines that are
 * already there, so kept messages stand at the end whatever their time. Both loops change the
 * array in place; it is a new one, so the scanned log keeps its own.
 */
export function buildMessages(
  events: readonly SessionEvent[],
  sends: readonly AgentSend[],
  provider: ConversationAgent,
  echoes: readonly OutgoingEcho[] = [],
): ConversationMessage[] {
  const log = scan(events);
  // The filter works on whole tasks, so a withdrawn turn also takes its message away.
  const tasks = [...log.tasks.values()].filter(({ agent }) => !agent?.turn.withdrawn).map(notSentAgain);
  const ordered = inOrder([...tasks, ...log.notes]);
  // Words that were steered into a turn are among its notices, which few conversations have.
  const messages = withoutMirrors(log.carried.size > 0 ? withUnreadSteers(ordered) : ordered);
  for (const echo of echoes) showEcho(messages, echo, log);
  for (const send of sends) showSend(messages, send, log, provider);
  return messages;
}

/** A turn that something else than a message woke has no message to send again. */
function notSentAgain(task: TaskMessages): TaskMessages {
  const error = task.agent?.turn.error;
  // The turn is copied before the retry is turned off, because the scanned log still holds the one
  // given here.
  if (!task.agent || !task.user?.follow || !error?.retryable) return task;
  const turn = { ...task.agent.turn, error: { ...error, retryable: false } };
  return { ...task, agent: { ...task.agent, turn } };
}

function showEcho(messages: ConversationMessage[], echo: OutgoingEcho, { echoed }: Scan): void {
  const { messageId, source, text, at, to, failed } = echo;
  // When the log has the message, a second line would double it. Only a failure is still news, and
  // it is marked on the line of the log.
  if (echoed.has(messageId)) {
    if (failed) withFailedSend(messages, echo);
    return;
  }
  const message: UserMessage = {
    kind: 'user',
    id: `${SENDING}${messageId}:user`,
    taskId: messageId,
    messageId,
    text,
    createdAt: at,
    thread: { by: 'user', source, messageId, to },
  };
  // One failed recipient is enough to make the whole line failed, and a failed line is no longer
  // pending.
  messages.push(failed ? { ...message, failed: failedSend(echo) } : { ...message, pending: true });
}

function showSend(
  messages: ConversationMessage[],
  send: AgentSend,
  log: Scan,
  provider: ConversationAgent,
): void {
  const messageId = messageIdOf(send);
  const { interject } = send.body;
  // The log can hold a kept message in two ways: as an event of its own or, for a steer, as a
  // notice inside a turn.
  if (log.echoed.has(messageId) || (interject && log.carried.has(steerItemId(messageId)))) return;
  // addSteer comes last in the condition because it changes the list when it finds a turn. A
  // failed steer must not get that far, so it stands as a message with its failure below.
  if (interject && !send.failure && addSteer(messages, send)) return;
  messages.push(keptMessage(send));
  // A network failure gets no failed turn, since the message itself says that it goes again.
  if (send.failure && send.failure !== 'network') messages.push(refusedTurn(send, provider));
}

function keptMessage(send: AgentSend): UserMessage {
  const messageId = messageIdOf(send);
  const { text, composition, todo, attachments, brief } = send.body;
  const composed = composedView(composition);
  // Fields that are undefined are dropped, so a message is either pending, going again or neither.
  // The to-do is given separately only without a composed view, which would already show it.
  return present<UserMessage>({
    kind: 'user',
    id: `${SENDING}${messageId}:user`,
    taskId: messageId,
    text,
    composed,
    todo: composed ? undefined : todo,
    createdAt: send.at,
    attachments: unlessEmpty(sentFiles(attachments)),
    brief,
    pending: send.failure ? undefined : true,
    goesAgain: send.failure === 'network' ? true : undefined,
  });
}

function refusedTurn(send: AgentSend, provider: ConversationAgent): AgentMessage {
  const messageId = messageIdOf(send);
  const { failure, code, reason, body } = send;
  // Only this pair passes its reason on. With another failure the same code becomes "send_failed",
  // while "workspace_not_found" is kept whatever the failure is.
  const isIncomplete = failure === 'refused' && code === 'context_incomplete';
  const failed = { taskId: messageId, provider, review: body.review };
  return {
    kind: 'agent',
    id: `${SENDING}${messageId}:agent`,
    turn: isIncomplete
      ? unsentTurn({ ...failed, code, message: reason })
      : unsentTurn({ ...failed, code: code === 'workspace_not_found' ? code : 'send_failed' }),
  };
}
