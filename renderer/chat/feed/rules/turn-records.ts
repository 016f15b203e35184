/** The product AI's replies, running and saved, as the records that the turn view draws. */
import type { AgentRequest } from '../../../../main/conversation/events/agent-request.ts';
import type { Handoff } from '../../../../main/library/transcript/handoff.ts';
import type { TranscriptTurn } from '../../../../main/library/transcript/transcript-turn.ts';
import type { ShownTurn } from '../../../conversation/turn/rules/shown-turn.ts';
import type { PendingChatTurn } from '../../state/chat-turns.ts';

export function pendingWork(
  turn: PendingChatTurn,
  request?: AgentRequest,
  requestWhere?: string,
  retryable = false,
): ShownTurn {
  const { taskId = '', steps = [], text, startedAt, error } = turn;
  return {
    taskId,
    provider: 'noriva',
    status: statusOf(turn),
    steps,
    text,
    startedAt,
    error: error ? { code: 'noriva', message: error, retryable } : undefined,
    request,
    requestWhere,
  };
}

function statusOf({ saved, error, stopped, stopping }: PendingChatTurn): ShownTurn['status'] {
  if (saved) return 'completed';
  if (error) return 'failed';
  if (stopped) return 'stopped';
  return stopping ? 'stopping' : 'running';
}

/** Whether its words are the whole answer, and nothing in it waits for the user. */
export function isFinal({
  status,
  stopped,
  error,
  authorizations = [],
  approvals = [],
}: PendingChatTurn): boolean {
  const waits = [...authorizations, ...approvals].some((card) => card.status === 'pending');
  return status === 'completed' && !stopped && !error && !waits;
}

/** A reply that only hands work on says what it told the agents. */
export function savedWork(row: TranscriptTurn, handed: readonly Handoff[]): ShownTurn {
  const { stopped, steps, timestamp } = row;
  return {
    taskId: '',
    provider: 'noriva',
    status: stopped ? 'stopped' : 'completed',
    steps,
    text: row.text || handed.flatMap(({ text }) => text ?? []).join(' '),
    // It ran: without a beginning it would read as cancelled.
    startedAt: row.startedAt ?? (stopped ? timestamp : undefined),
    finishedAt: row.finishedAt ?? timestamp,
  };
}
