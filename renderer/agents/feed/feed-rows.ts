/** Which of a thread's messages its feed draws, and as what. */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import type { ReviewTarget } from '../../../main/conversation/events/review-target.ts';
import {
  type AgentMessage,
  type ConversationMessage,
  turnsOf,
  type UserMessage,
} from '../../../main/conversation/message-list/conversation-message.ts';
import { isNoteToSelf } from '../../composer/recipients/sent-recipients.ts';
import type { InlineEventKind } from '../../conversation/messages/events/event-words.ts';
import { waitsItsTurn } from '../pane/rules/thread-turns.ts';

/** The failures of a turn whose message the agent never got. */
const NEVER_RAN = ['not_started', 'not_delivered', 'wait_expired', 'device_signed_out'];

/** Something that happened while nobody wrote. */
export interface EventRow {
  kind: 'event';
  key: string;
  event: InlineEventKind;
  at?: string;
  /** Its turn, when that never ran. */
  unreached?: AgentTurn;
}

export interface MessageRow {
  /** Who wrote it: the user, the product AI, or a thread. */
  kind: 'user' | 'noriva' | 'thread';
  key: string;
  message: UserMessage;
  /** Its turn waits behind another. */
  waits: boolean;
  /** This thread sent it in the middle of a turn, to which it belongs. */
  inBlock: boolean;
  review?: ReviewTarget;
}

export interface TurnRow {
  kind: 'turn';
  key: string;
  message: AgentMessage;
}

export type FeedRow = EventRow | MessageRow | TurnRow;

interface FeedOf {
  sessionId: string;
  /** The agent's. */
  name: string;
  proposalsOn: boolean;
}

export function feedRows(messages: readonly ConversationMessage[], feed: FeedOf): FeedRow[] {
  const turns = new Map(turnsOf(messages).map((turn) => [turn.taskId, turn]));
  const spokenFor = tasksSpokenFor(messages, turns, feed);
  const rows: FeedRow[] = [];
  let block: AgentTurn | undefined;

  for (const message of messages) {
    if (message.kind === 'agent') {
      if (spokenFor.has(message.turn.taskId)) continue;
      block = message.turn;
      rows.push({ kind: 'turn', key: `turn:${message.id}`, message });
      continue;
    }
    const turn = turns.get(message.taskId);
    if (message.follow) {
      const row = eventRow(message, turn, feed.name);
      if (!row) continue;
      block = undefined;
      rows.push(row);
      continue;
    }
    const isOwn = isOwnSend(message, feed.sessionId);
    if (!isOwn || !isDuring(message, block)) block = undefined;
    const kind = writerOf(message, feed.proposalsOn);
    if (kind === 'thread' && isNoteToSelf(message.thread, feed.sessionId)) continue;
    rows.push({
      kind,
      key: `message:${message.messageId ?? message.id}`,
      message,
      waits: !isOwn && turn !== undefined && waitsItsTurn(turn),
      inBlock: block !== undefined,
      review: turn?.review,
    });
  }
  return rows;
}

/** The message under which a chain of automatic turns says that it is held. */
export function chainStart(
  messages: readonly ConversationMessage[],
  cause: string | undefined,
  sessionId: string,
): ConversationMessage | undefined {
  if (cause === undefined) return undefined;
  return messages.findLast(
    (message) =>
      message.kind === 'user' &&
      message.chain === cause &&
      !message.follow &&
      !message.actor &&
      !isNoteToSelf(message.thread, sessionId),
  );
}

/** Whether a message can go back into the composer: only words that the user wrote here, and for nobody else. */
export function mayWithdraw({ actor, thread }: UserMessage, sessionId: string): boolean {
  if (actor || (thread && thread.by !== 'user')) return false;
  return thread?.to.every((recipient) => recipient.sessionId === sessionId) ?? true;
}

/** The turns that aren't drawn, since a line at their message says all there is to say. */
function tasksSpokenFor(
  messages: readonly ConversationMessage[],
  turns: ReadonlyMap<string, AgentTurn>,
  { sessionId, name }: FeedOf,
): Set<string> {
  const tasks = new Set<string>();
  for (const message of messages) {
    if (message.kind !== 'user') continue;
    const turn = turns.get(message.taskId);
    const waits = turn && waitsItsTurn(turn) && (message.follow || !isOwnSend(message, sessionId));
    if (waits || (message.follow && eventRow(message, turn, name)?.unreached)) tasks.add(message.taskId);
  }
  return tasks;
}

function eventRow(message: UserMessage, turn: AgentTurn | undefined, agent: string): EventRow | undefined {
  const { limit, note, background } = message.follow ?? {};
  const unreached =
    turn?.status === 'failed' && NEVER_RAN.includes(turn.error?.code ?? '') ? turn : undefined;
  const row = { kind: 'event', key: `event:${message.id}`, at: message.createdAt, unreached } as const;

  if (limit) {
    if (turn?.startedAt && !unreached)
      return { ...row, event: { kind: 'limit', agent, reset: true }, at: turn.startedAt };
    const isAhead = unreached || (turn && waitsItsTurn(turn));
    return isAhead ? { ...row, event: { kind: 'limit', agent, reset: false } } : undefined;
  }
  if (note) return { ...row, event: { kind: 'follow', note } };
  return background && { ...row, event: { kind: 'background', note: background } };
}

function writerOf({ actor, messageId, thread }: UserMessage, proposalsOn: boolean): MessageRow['kind'] {
  if (actor && (proposalsOn || !messageId)) return 'noriva';
  return proposalsOn && thread?.by === 'thread' ? 'thread' : 'user';
}

function isOwnSend({ thread }: UserMessage, sessionId: string): boolean {
  return thread?.by === 'thread' && thread.author.sessionId === sessionId;
}

function isDuring({ createdAt }: UserMessage, turn: AgentTurn | undefined): boolean {
  const [start, sent] = [instantOf(turn?.startedAt), instantOf(createdAt)];
  if (start === undefined || sent === undefined) return false;
  return start <= sent && sent <= (instantOf(turn?.finishedAt) ?? sent);
}
