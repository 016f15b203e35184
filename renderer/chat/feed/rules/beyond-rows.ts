/** What a chat shows under its saved rows. A message is known in several places on its way, and is drawn from one. */
import { present } from '../../../../main/base/values/stored-values.ts';
import type { ActiveTurn } from '../../../../main/library/records/noriva-turn.ts';
import type { ChatDetail, PendingMessage } from '../../../../main/library/records/session-detail.ts';
import { t } from '../../../kit/translator.ts';
import { type QueuedEntry, type QueuedView, queuedTask, withKept } from '../../queue/queued-rows.ts';
import { type PendingChatTurn, taskOf } from '../../state/chat-turns.ts';

/** A turn that this page didn't send: another device did, or this window before it was loaded again. */
export function remoteTurn(sessionId: string, open: ActiveTurn, stoppingOpen?: string): PendingChatTurn {
  const { taskId, startedAt } = open;
  const stopping = open.stopping || (taskId !== undefined && taskId === stoppingOpen) || undefined;
  const key = `open:${taskId ?? startedAt}`;
  return present<PendingChatTurn>({ ...open, key, sessionId, status: 'running', text: '', stopping });
}

/** The reply with which the chat ends, if it broke off: its rows alone would read as if all had been said. */
export function brokenOffTurn({
  session,
  transcript,
}: Pick<ChatDetail, 'session' | 'transcript'>): PendingChatTurn | undefined {
  const { id: sessionId, turn } = session;
  const last = transcript.turns.at(-1);
  if (turn?.status !== 'failed' || last?.taskId !== turn.taskId || last.refusal) return undefined;
  const { taskId, startedAt } = turn;
  const error = t('errors.reply-failed');
  return { key: `open:${taskId}`, sessionId, taskId, startedAt, status: 'failed', text: '', error };
}

/** Whether the chat's own read can stand in for the page's turn. `isFresh`: it began after the turn was saved. */
export function holdsEndOf(
  { saved, stopped, status, taskId }: PendingChatTurn,
  { openTurn, transcript: { turns } }: Pick<ChatDetail, 'openTurn' | 'transcript'>,
  isFresh: boolean,
): boolean {
  if (!stopped && (saved || status !== 'failed')) return saved === true && isFresh;
  // The chat has gone on from another device.
  if (openTurn && openTurn.taskId !== taskId) return true;
  const own = turns.filter((row) => row.taskId === taskId);
  if (stopped) return own.some((row) => row.stopped);
  return own.length > 0 && turns.findLast((row) => row.taskId)?.taskId !== taskId;
}

interface Known {
  detail?: Pick<ChatDetail, 'pending' | 'openTurn' | 'endedTurns'>;
  /** The tasks that the saved rows hold. */
  saved: ReadonlySet<string | undefined>;
  /** The turn that streams, and whether the saved rows have taken its place. */
  pending?: PendingChatTurn;
  settled: boolean;
  queued?: Pick<QueuedView, 'rows' | 'steers'>;
}

export interface BeyondRows {
  kept: PendingMessage[];
  /** Read by the product AI, and not among the rows yet. */
  ended: ActiveTurn[];
  /** The outbox's copy of the running turn's message, when both have failed. */
  unsent?: PendingMessage;
  waiting: QueuedEntry[];
}

export function beyondRows({ detail = {}, saved, pending, settled, queued }: Known): BeyondRows {
  const { rows = [], steers = [] } = queued ?? {};
  const { pending: outbox = [] } = detail;
  const streamed = pending && taskOf(pending);
  const holder = settled ? undefined : streamed;
  const taken = steers.filter((steer) => steer.taken);
  const isElsewhere = new Set([...rows.map(queuedTask), ...taken.map(({ taskId }) => taskId)]);
  const kept = outbox.filter(({ taskId }) => !isElsewhere.has(taskId));
  const ended = endedTurns(detail, pending);
  const isSaved = (taskId: string | undefined) => taskId !== undefined && saved.has(taskId);

  // Another device's turn moves on before the queue is read again.
  const inTurn = new Set([
    holder,
    ...ended.map(({ taskId }) => taskId),
    ...steers.filter(({ into, taken }) => taken || into === holder).map(({ taskId }) => taskId),
  ]);

  return {
    kept: kept.filter(({ taskId }) => taskId !== streamed && !isSaved(taskId)),
    ended: ended.filter(
      ({ taskId, message }) => message && !isSaved(taskId) && !(holder && taskId === holder),
    ),
    unsent:
      pending?.status === 'failed'
        ? kept.find(({ taskId, failed }) => failed && taskId === streamed)
        : undefined,
    waiting: rows
      .filter((entry) => !isSaved(queuedTask(entry)) && !inTurn.has(queuedTask(entry)))
      .map((entry) => withKept(entry, outbox)),
  };
}

/** The turns that are over, with another device's that runs ahead of the page's own. */
function endedTurns({ openTurn, endedTurns = [] }: NonNullable<Known['detail']>, pending?: PendingChatTurn) {
  const overtakes = pending && openTurn?.message && openTurn.taskId !== taskOf(pending);
  if (!overtakes || endedTurns.some(({ taskId }) => taskId === openTurn.taskId)) return endedTurns;
  return [...endedTurns, openTurn];
}
