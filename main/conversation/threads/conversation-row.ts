/**
 * A conversation with an agent as one row of the lists: how it stands, whether it needs the user, and what its
 * last turn did. Lists are read often and conversations grow long, so a row is made from few events.
 */
import { instantOf } from '../../base/values/instants.ts';
import { filledText, numberOf, present, unlessEmpty } from '../../base/values/stored-values.ts';
import type { AgentRequest } from '../events/agent-request.ts';
import { type AgentTurn, asTurnStatus, isLive } from '../events/agent-turn.ts';
import { type SessionEvent, turnMetadata } from '../events/session-event.ts';
import {
  askSessionIdsOf,
  type SessionRecord,
  sessionTitle,
  type ThreadPlace,
  threadCreatedAt,
  threadPlaceOf,
  threadRepliesOf,
} from '../events/session-record.ts';
import { chainCauseOf } from '../message/message-chain.ts';
import { type ConversationMessage, newestTurn, turnsOf } from '../message-list/conversation-message.ts';
import type { AgentSend } from '../message-list/kept-writes.ts';
import { buildMessages } from '../message-list/message-list.ts';
import { changeTotals, editedFiles } from '../steps/edited-files.ts';
import { runningStep, type StepKind } from '../steps/reply-step.ts';
import type { AgentInfo } from './agent-info.ts';
import type { ConversationProvider } from './agent-providers.ts';
import { previewLine } from './preview-line.ts';

export interface AgentConversationRow extends ThreadPlace {
  sessionId: string;
  provider: ConversationProvider;
  /** Absent for Tovra. */
  deviceId?: string;
  providerThreadId?: string;
  parentThreadId?: string;
  /** Opened from a session that the agent began on a computer. */
  fromComputer?: true;
  workspaceLabel?: string;
  title: string;
  running: boolean;
  /** Background work of the agent runs. */
  inBackground?: true;
  /** 1 when it needs the user, so that lists can sum it up. */
  needsYou: 0 | 1;
  /** The newest turn was stopped, nobody knows whether it did, and the user hasn't looked. */
  stopUnconfirmed: boolean;
  /** It waits for its computer. */
  offline?: true;
  /** It waits for the agent's usage limit to reset. */
  paused?: { resetsAt?: string };
  /** The newest turn failed at the usage limit. */
  limited?: { taskId: string; reminder?: true; model?: string };
  stopping?: true;
  runningTaskId?: string;
  currentTaskId?: string;
  startedAt?: string;
  /** What kind of step the running turn is on. */
  activity?: StepKind;
  request?: AgentRequest;
  changes?: { taskId: string; added: number; removed: number; undone?: true };
  preview?: string;
  outcome?: 'failed' | 'unknown' | 'stopped';
  todoId?: string;
  askSessionIds?: string[];
  finishedAt?: unknown;
  updatedAt?: string;
  createdAt?: string;

  // What the library knows of the conversation and adds to its row.
  replyAt?: string;
  unread?: boolean;
  /** Nothing was ever said in it. */
  empty?: true;
  pinned?: true;
  /** The account's main chat. */
  main?: true;
  /** Only on this computer so far. */
  pending?: true;
  /** A chat of the product AI handed it over. */
  handedOver?: true;
}

/** What the rows of agents and of Tovra take from the session. */
export function sessionFields(session: SessionRecord) {
  return {
    sessionId: session.id,
    title: sessionTitle(session),
    askSessionIds: unlessEmpty(askSessionIdsOf(session.state)),
    ...threadPlaceOf(session),
    ...threadRepliesOf(session),
    updatedAt: session.updateTime,
    createdAt: threadCreatedAt(session),
  };
}

/** `events` are the deciding ones, oldest first. */
export function summarize(
  session: SessionRecord,
  agent: AgentInfo,
  events: readonly SessionEvent[],
  sends: readonly AgentSend[],
  unread: boolean,
): AgentConversationRow {
  const messages = buildMessages(events, sends, agent.provider);
  const newest = newestTurn(messages);
  const { request, ...progress } = progressOf(messages);
  const stopUnconfirmed = isStopUnconfirmed(newest) && unread;
  return present<AgentConversationRow>({
    ...sessionFields(session),
    provider: agent.provider,
    deviceId: agent.deviceId,
    providerThreadId: agent.providerThreadId,
    parentThreadId: agent.parentThreadId,
    fromComputer: numberOf(session.state?.startedAt) === undefined ? undefined : true,
    workspaceLabel: agent.workspaceLabel,
    inBackground: agent.background?.some(({ state }) => state === 'running') || undefined,
    todoId: agent.todoId,
    ...progress,
    ...(newest && endOf(newest, agent.model)),
    request,
    needsYou: needsYou({ newestTurn: newest, pendingAsk: request !== undefined, unread }) ? 1 : 0,
    stopUnconfirmed,
  });
}

type Progress = Pick<
  AgentConversationRow,
  | 'running'
  | 'offline'
  | 'paused'
  | 'stopping'
  | 'runningTaskId'
  | 'currentTaskId'
  | 'startedAt'
  | 'activity'
  | 'request'
>;

/** The first turn that hasn't ended says what goes on; the last that carries a request asks the user. */
function progressOf(messages: readonly ConversationMessage[]): Progress {
  const turns = turnsOf(messages);
  const head = turns.find(({ status }) => isLive(status));
  const request = turns.findLast((turn) => turn.request)?.request;
  if (!head) return { running: false, request };
  const { taskId, status, wait } = head;
  if (status === 'offline') return { running: false, offline: true, currentTaskId: taskId, request };
  if (wait) return { running: false, paused: wait, currentTaskId: taskId, request };
  const activity = runningStep(head.items);
  const live = { running: true, startedAt: head.startedAt, activity, request };
  return status === 'stopping'
    ? { ...live, stopping: true }
    : { ...live, runningTaskId: taskId, currentTaskId: taskId };
}

type End = Pick<AgentConversationRow, 'outcome' | 'limited' | 'preview' | 'changes'>;

function endOf(turn: AgentTurn, model: string | undefined): End {
  const { taskId, status, error, reminder, text } = turn;
  if (status === 'completed') return { preview: previewLine(text) || undefined, changes: changesOf(turn) };
  if (status === 'stopped') return { outcome: isStopUnconfirmed(turn) ? undefined : 'stopped' };
  if (status !== 'failed') return {};
  return {
    outcome: error?.code === 'outcome_unknown' ? 'unknown' : 'failed',
    limited: error?.code === 'usage_limit' ? present({ taskId, reminder, model }) : undefined,
  };
}

function isStopUnconfirmed(turn: AgentTurn | undefined): boolean {
  return turn?.status === 'stopped' && turn.stopConfirmed === false;
}

function changesOf({ taskId, items, undone, checkpointed = 0 }: AgentTurn): AgentConversationRow['changes'] {
  const { added, removed } = changeTotals(editedFiles(items));
  if (added + removed === 0 && checkpointed === 0) return undefined;
  return present({ taskId, added, removed, undone: undone ? true : undefined });
}

/** How the last turn ended, where somebody should look: the lists have words for each. */
export function badEnd({
  provider,
  stopUnconfirmed,
  outcome,
}: Pick<AgentConversationRow, 'provider' | 'stopUnconfirmed' | 'outcome'>) {
  if (stopUnconfirmed) return 'stop-unconfirmed';
  return provider === 'tovra' || outcome === 'stopped' ? undefined : outcome;
}

interface Attention {
  newestTurn: AgentTurn | undefined;
  pendingAsk: boolean;
  unread: boolean;
}

export function needsYou({ newestTurn: turn, pendingAsk, unread }: Attention): boolean {
  if (pendingAsk) return true;
  if (turn?.status === 'failed') return turn.error?.retryable === true;
  return isStopUnconfirmed(turn) && unread;
}

/** Whether the newest reply came after the user last read. Both are instants, since their texts may differ. */
export function isUnread(
  replyAt: string | number | undefined,
  readThrough: string | number | undefined,
): boolean {
  const reply = numberOf(replyAt) ?? instantOf(replyAt);
  const read = numberOf(readThrough) ?? instantOf(readThrough);
  return reply !== undefined && (read === undefined || reply > read);
}

/**
 * The events that decide a conversation's row: those of its live turns and of the turn that ended last, and
 * the marks of chains. Read from the newest back, they are complete at the message of the newest turn that
 * had started: many cancelled messages may lie before it, and none of them may hide it.
 */
export function deciderEvents(newestFirst: Iterable<SessionEvent>): SessionEvent[] {
  const read: SessionEvent[] = [];
  const deciding = new Set<string>();
  let lastEnded: { taskId: string; at: string } | undefined;
  let newestStarted: string | undefined;
  for (const event of newestFirst) {
    read.push(event);
    const task = turnMetadata(event);
    if (task?.role !== 'agent') {
      if (task && task.taskId === newestStarted) break;
      continue;
    }
    if (task.withdrawn === true) continue;
    if (isLive(asTurnStatus(task.status) ?? 'queued')) {
      deciding.add(task.taskId);
      continue;
    }
    const at = filledText(task.finishedAt) ?? event.timestamp;
    if (!lastEnded || at > lastEnded.at) lastEnded = { taskId: task.taskId, at };
    if (filledText(task.startedAt)) newestStarted ??= task.taskId;
  }
  if (lastEnded) deciding.add(lastEnded.taskId);
  return read
    .filter((event) => deciding.has(turnMetadata(event)?.taskId ?? '') || chainCauseOf(event) !== undefined)
    .reverse();
}
