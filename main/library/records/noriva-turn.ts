import { booleanOf, filledText, flagOf, oneOf, present, recordOf } from '../../base/values/stored-values.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';

const STATUSES = ['running', 'stopping', 'completed', 'failed', 'stopped'] as const;

/** The product AI's turn in a chat, as the chat's stored row tells it. */
export interface NorivaTurn {
  taskId: string;
  status: (typeof STATUSES)[number];
  startedAt: string;
  finishedAt?: string;
  /** The turn waits for the user. */
  needsYou?: true;
  error?: { retryable: boolean };
}

/** The turn that runs now, known from this computer or from the stored row. */
export interface ActiveTurn {
  taskId?: string;
  startedAt: string;
  message?: string;
  /** Said into the ring. */
  ring?: true;
  stopping?: true;
}

/** Conversations with an agent or with Tovra have none. */
export function norivaTurnOf({ sessionType, state }: SessionRecord): NorivaTurn | undefined {
  if (sessionType !== 'chat' || !state || state.agent !== undefined) return undefined;
  const turn = recordOf(state.turn);
  const taskId = filledText(turn.taskId);
  const startedAt = filledText(turn.startedAt);
  const status = oneOf(STATUSES, turn.status);
  if (!taskId || !startedAt || !status) return undefined;
  const retryable = booleanOf(recordOf(turn.error).retryable);
  return present<NorivaTurn>({
    taskId,
    status,
    startedAt,
    finishedAt: filledText(turn.finishedAt),
    needsYou: flagOf(turn.needsYou),
    error: retryable === undefined ? undefined : { retryable },
  });
}
