/** The log of an agent conversation, taken apart into its tasks: each a message of the user and an agent's turn. */
import { instantOf } from '../../base/values/instants.ts';
import { filledText, present, unlessEmpty } from '../../base/values/stored-values.ts';
import { askOf } from '../cards/ask-cards.ts';
import { parseTurn } from '../events/agent-turn.ts';
import { replyRatingOf } from '../events/reply-rating.ts';
import {
  eventText,
  NORIVA_AUTHOR,
  type SessionEvent,
  type TaskRecord,
  turnMetadata,
} from '../events/session-event.ts';
import { followLineOf } from '../message/follow-line.ts';
import { sentFiles } from '../message/handed-context.ts';
import { chainCauseOf } from '../message/message-chain.ts';
import { envelopeOf, handedTodoText, readStampsOf } from '../message/message-envelope.ts';
import { replyBasisOf, replyToOf } from '../message/message-reference.ts';
import type { AgentMessage, UserMessage } from './conversation-message.ts';

/** A message as the log holds it. Mirrors tell where an answer went, and leave the list before it is shown. */
export interface StoredUserMessage extends UserMessage {
  /** On a mirror: the task whose answer it copies. */
  mirrorOf?: string;
}

export interface TaskMessages {
  user?: StoredUserMessage;
  agent?: AgentMessage;
  /** When the message was sent and when the turn began, in milliseconds. */
  sent?: number;
  begun?: number;
}

export interface Scan {
  /** In the order in which the tasks were first seen. */
  tasks: Map<string, TaskMessages>;
  /** From the message ids that this user's computers chose to the tasks that took the messages in. */
  echoed: Map<string, string>;
  /** The ids of the notices in all turns, among them those of the messages that a turn took in. */
  carried: Set<string>;
  /** The product AI's own lines. */
  notes: TaskMessages[];
}

export function scan(events: readonly SessionEvent[]): Scan {
  const found: Scan = { tasks: new Map(), echoed: new Map(), carried: new Set(), notes: [] };
  for (const event of events) {
    const { task, message, at, notices } = partOf(event);
    if (!task) {
      if (message?.kind === 'user') found.notes.push({ user: message, sent: at });
      continue;
    }
    const messages = found.tasks.get(task.taskId) ?? {};
    found.tasks.set(task.taskId, messages);
    if (message?.kind === 'user') {
      messages.user = message;
      messages.sent = at;
      if (typeof task.clientMessageId === 'string') found.echoed.set(task.clientMessageId, task.taskId);
    } else if (message) {
      messages.agent = message;
      messages.begun = at;
      for (const id of notices) found.carried.add(id);
    }
  }
  return found;
}

/** A log is read again at every step of its running turn, and then all its events but one are the same as before. */
const known = new WeakMap<SessionEvent, ScannedEvent>();

interface ScannedEvent {
  task: TaskRecord | undefined;
  message: StoredUserMessage | AgentMessage | undefined;
  at: number | undefined;
  /** The ids of those in its turn. */
  notices: readonly string[];
}

function partOf(event: SessionEvent): ScannedEvent {
  const found = known.get(event);
  if (found) return found;
  const task = turnMetadata(event);
  const message = task ? taskMessage(event, task) : norivaNote(event);
  const items = message?.kind === 'agent' ? message.turn.items : [];
  const notices = items.filter(({ type }) => type === 'notice').map(({ id }) => id);
  const at = instantOf(message?.kind === 'agent' ? message.turn.startedAt : message?.createdAt);
  const part = { task, message, at, notices };
  known.set(event, part);
  return part;
}

function taskMessage(event: SessionEvent, task: TaskRecord): StoredUserMessage | AgentMessage | undefined {
  return task.role === 'user' ? userMessage(event, task) : agentMessage(event);
}

function norivaNote(event: SessionEvent): UserMessage | undefined {
  if (event.author !== NORIVA_AUTHOR || event.partial) return undefined;
  const ask = askOf(event);
  const text = eventText(event.content) || ask?.prompt;
  if (!text) return undefined;
  const { id, timestamp } = event;
  return present<UserMessage>({
    kind: 'user',
    id,
    taskId: id,
    text,
    createdAt: timestamp,
    actor: 'noriva',
    ask,
  });
}

function userMessage(event: SessionEvent, task: TaskRecord): StoredUserMessage {
  const { customMetadata: metadata = {} } = event;
  const envelope = envelopeOf(metadata);
  const { todo, copy } = envelope;
  const words = eventText(event.content);
  const saysMore = todo && !todo.instruction && words !== '';
  const card = saysMore ? undefined : handedTodoText(metadata);
  return present<StoredUserMessage>({
    kind: 'user',
    id: event.id,
    taskId: task.taskId,
    text: card ?? words,
    createdAt: event.timestamp,
    ring: metadata.source === 'ring' ? true : undefined,
    attachments: unlessEmpty(sentFiles(task.attachments)),
    brief: filledText(task.brief),
    follow: followLineOf(task),
    actor: task.actor === 'noriva' ? 'noriva' : undefined,
    messageId: filledText(task.messageId),
    replyTo: replyToOf(task),
    replyBasis: replyBasisOf(task.replyBasis),
    ...envelope,
    todo: card ? undefined : todo,
    mirrorOf: copy === 'mirror' ? filledText(task.mirrorOf) : undefined,
    chain: chainCauseOf(event),
  });
}

function agentMessage(event: SessionEvent): AgentMessage | undefined {
  const { customMetadata: metadata = {} } = event;
  const turn = parseTurn(event);
  if (!turn) return undefined;
  return present<AgentMessage>({
    kind: 'agent',
    id: event.id,
    turn,
    rating: replyRatingOf(metadata),
    readBy: readStampsOf(metadata),
    editedAt: filledText(metadata.editedAt),
  });
}
