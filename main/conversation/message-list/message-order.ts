/** The messages of a log, put into the order and the shape in which people read them. */
import { present } from '../../base/values/stored-values.ts';
import { type AgentTurn, turnPlace } from '../events/agent-turn.ts';
import type { NoticeItem, TurnItem } from '../events/turn-item.ts';
import type { ConversationAgent } from '../threads/agent-providers.ts';
import type { AgentMessage, ConversationMessage } from './conversation-message.ts';
import type { StoredUserMessage, TaskMessages } from './event-scan.ts';

type StoredMessage = StoredUserMessage | AgentMessage;

/**
 * A turn stands where it began, and never before its own message; a live one without a dated message comes
 * last. Messages of the same time keep the order of their tasks.
 */
export function inOrder(tasks: readonly TaskMessages[]): StoredMessage[] {
  const placed: { message: StoredMessage; place: number }[] = [];
  tasks.forEach((task, at) => {
    const { user, agent, sent } = task;
    const place = turnTime(task, at);
    if (user) placed.push({ message: user, place: sent ?? place });
    if (agent) placed.push({ message: agent, place });
  });
  return placed
    .sort((one, other) => (one.place === other.place ? 0 : one.place - other.place))
    .map(({ message }) => message);
}

function turnTime({ agent, sent, begun = sent }: TaskMessages, at: number): number {
  if (sent !== undefined && begun !== undefined) return Math.max(sent, begun);
  return agent ? turnPlace(agent.turn, at) : Number.POSITIVE_INFINITY;
}

/**
 * Words that the user steered into a turn which then ended without reading them come back as messages of
 * their own, each with a failed turn that offers to send it again.
 */
export function withUnreadSteers(messages: readonly StoredMessage[]): StoredMessage[] {
  const shown: StoredMessage[] = [];
  for (const message of messages) {
    if (message.kind === 'user' || !message.turn.items.some(isUnreadSteer)) {
      shown.push(message);
      continue;
    }
    const { turn } = message;
    const items = turn.items.filter((item) => !isUnreadSteer(item));
    shown.push({ ...message, turn: { ...turn, items } });
    for (const steer of turn.items.filter(isUnreadSteer)) shown.push(...unreadMessages(steer, turn));
  }
  return shown;
}

function isUnreadSteer(item: TurnItem): item is NoticeItem {
  return (
    item.type === 'notice' &&
    item.notice.code === 'steered' &&
    item.status === 'failed' &&
    !item.notice.author
  );
}

function unreadMessages({ id, notice }: NoticeItem, turn: AgentTurn): StoredMessage[] {
  const { text, message } = notice;
  return [
    {
      kind: 'user',
      id: `${id}:user`,
      taskId: id,
      text,
      ...message,
      createdAt: message?.at ?? turn.finishedAt ?? turn.startedAt ?? '',
    },
    {
      kind: 'agent',
      id: `${id}:agent`,
      turn: unsentTurn({ taskId: id, provider: turn.provider, code: 'not_read' }),
    },
  ];
}

interface UnsentMessage {
  taskId: string;
  provider: ConversationAgent;
  /** Pages word the failure by its code. */
  code: 'not_read' | 'send_failed' | 'workspace_not_found' | 'context_incomplete';
  message?: string;
  review?: AgentTurn['review'];
}

/** The failed turn that stands under a message which no agent read. */
export function unsentTurn({ taskId, provider, code, message = '', review }: UnsentMessage): AgentTurn {
  return present<AgentTurn>({
    taskId,
    provider,
    status: 'failed',
    items: [],
    text: '',
    error: { code, message, retryable: true },
    review,
  });
}

/** Copies of this conversation's answers leave the list; the answers name the conversations that got them. */
export function withoutMirrors(messages: readonly StoredMessage[]): ConversationMessage[] {
  const taskOfMessage = new Map<string, string>();
  for (const message of messages) {
    if (message.kind === 'user' && message.copy !== 'mirror' && message.messageId) {
      taskOfMessage.set(message.messageId, message.taskId);
    }
  }
  const rooms = new Map<string, Set<string>>();
  const shown = messages.filter((message) => {
    if (message.kind === 'agent' || message.copy !== 'mirror') return true;
    const task = message.mirrorOf ?? taskOfMessage.get(message.replyTo?.messageId ?? '');
    for (const { sessionId } of (task && message.thread?.to) || []) {
      if (task && sessionId) rooms.set(task, (rooms.get(task) ?? new Set()).add(sessionId));
    }
    return false;
  });
  if (rooms.size === 0) return shown;
  return shown.map((message) => {
    const sentBack = message.kind === 'agent' ? rooms.get(message.turn.taskId) : undefined;
    return message.kind === 'agent' && sentBack ? { ...message, sentBack: [...sentBack] } : message;
  });
}
