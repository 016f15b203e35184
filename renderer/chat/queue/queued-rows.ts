/** What waits behind a chat's running turn: the server's rows, then this page's messages that it doesn't list. */
import type { ChatQueueRow } from '../../../main/chat/chat-queue.ts';
import type { PendingMessage } from '../../../main/library/records/session-detail.ts';
import { type PendingChatTurn, type QuotedMessage, taskOf } from '../state/chat-turns.ts';
import type { ShownQueue } from './queue-reader.ts';
import type { ShownSteer } from './steers.ts';

interface OwnMessage {
  taskId: string;
  text: string;
  at: string;
}

export interface FailedEntry extends OwnMessage {
  kind: 'failed';
  onRetry: () => void;
  goesAgain?: boolean;
  onDismiss?: () => void;
}

export type QueuedEntry =
  | { kind: 'waiting'; row: ChatQueueRow; replyTo?: QuotedMessage }
  | (OwnMessage & { kind: 'sending'; replyTo?: QuotedMessage; onItsWay?: 'sending' })
  | FailedEntry;

type OwnActions = Record<'retry' | 'dismiss', (turn: PendingChatTurn) => void>;

export interface QueuedView {
  rows: readonly QueuedEntry[];
  steers: readonly ShownSteer[];
  /** Only while another reply runs. Once that is stopped the first message goes, so no other one offers it. */
  sendNow?: { taskId: string; send: () => void };
  onWithdraw: (row: ChatQueueRow) => void;
  /** Lets go of a refused message that the outbox keeps. */
  onLetGo: (taskId: string) => void;
}

export function queuedTask(entry: QueuedEntry): string {
  return entry.kind === 'waiting' ? entry.row.taskId : entry.taskId;
}

/** One that the core can send again stays with it; only a refused one, or one that it never had, can be let go. */
function isKept({ taskId, refused }: PendingChatTurn): boolean {
  return taskId !== undefined && !refused;
}

export function queuedRowsOf(
  queue: ShownQueue | undefined,
  behind: readonly PendingChatTurn[],
  onScreen: string | undefined,
  act: OwnActions,
): QueuedEntry[] {
  const waiting = queue?.rows.filter(({ taskId }) => taskId !== onScreen) ?? [];
  const own = behind.filter((turn) => !waiting.some(({ taskId }) => taskId === taskOf(turn)));

  const listed = waiting.map((row): QueuedEntry => {
    const replyTo = behind.find((turn) => taskOf(turn) === row.taskId)?.replyTo;
    return { kind: 'waiting', row, replyTo };
  });
  const hasBegun = ({ status }: PendingChatTurn) => status === 'running' || status === 'completed';
  // What goes again by itself keeps its place. What waits for the user doesn't hold up the others, and stands below.
  const isLeft = ({ status, goesAgain }: PendingChatTurn) => status === 'failed' && !goesAgain;
  const ownRow = (turn: PendingChatTurn): QueuedEntry =>
    turn.status === 'failed' ? failedRow(turn, act) : sendingRow(turn);
  return [
    ...own.filter(hasBegun).map(ownRow),
    ...listed,
    ...own.filter((turn) => !hasBegun(turn) && !isLeft(turn)).map(ownRow),
    ...own.filter(isLeft).map(ownRow),
  ];
}

function sendingRow(turn: PendingChatTurn): QueuedEntry {
  const onItsWay = turn.status === 'sending' ? 'sending' : undefined;
  return { kind: 'sending', ...messageOf(turn), replyTo: turn.replyTo, onItsWay };
}

function failedRow(turn: PendingChatTurn, act: OwnActions): QueuedEntry {
  return {
    kind: 'failed',
    ...messageOf(turn),
    onRetry: () => act.retry(turn),
    goesAgain: turn.goesAgain,
    onDismiss: isKept(turn) ? undefined : () => act.dismiss(turn),
  };
}

function messageOf(turn: PendingChatTurn): OwnMessage {
  return { taskId: taskOf(turn) ?? turn.key, text: turn.message ?? '', at: turn.startedAt };
}

/** A failed row says so when the outbox will send it again by itself. */
export function withKept(entry: QueuedEntry, kept: readonly PendingMessage[]): QueuedEntry {
  if (entry.kind !== 'failed') return entry;
  const goesAgain = kept.some((message) => message.taskId === entry.taskId && message.goesAgain);
  return goesAgain ? { ...entry, goesAgain } : entry;
}
