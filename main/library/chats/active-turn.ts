/**
 * Which turn of the product AI runs in a chat. Three things speak of it and each may lag: the stored row, what this
 * computer saw begin, and the transcript. An end that any of them shows counts.
 */
import { present } from '../../base/values/stored-values.ts';
import type { OpenTurn } from '../../conversation/events/open-turns.ts';
import type { ActiveTurn, NorivaTurn } from '../records/noriva-turn.ts';
import type { TranscriptTurn } from '../transcript/transcript-turn.ts';

export function resolveActiveNorivaTurn(
  synced: NorivaTurn | undefined,
  open?: OpenTurn,
  transcript: readonly TranscriptTurn[] = [],
): ActiveTurn | undefined {
  const hasEnded = ({ taskId }: OpenTurn) => taskId && norivaTurnEndedInTranscript(transcript, taskId);
  const liveOpen = open && !terminalEndForOpenTurn(synced, open) && !hasEnded(open) ? open : undefined;
  if (!synced || !isLiveNorivaTurn(synced) || hasEnded(synced)) return liveOpen;
  return present<ActiveTurn>({
    taskId: synced.taskId,
    startedAt: synced.startedAt,
    stopping: synced.status === 'stopping' || undefined,
    ...(liveOpen?.taskId === synced.taskId && liveOpen),
  });
}

function isTerminalNorivaTurn(status: NorivaTurn['status']): boolean {
  return status === 'completed' || status === 'failed' || status === 'stopped';
}

export function isLiveNorivaTurn(turn: NorivaTurn | undefined): boolean {
  return turn !== undefined && !isTerminalNorivaTurn(turn.status) && !turn.needsYou;
}

function norivaTurnEndedInTranscript(transcript: readonly TranscriptTurn[], taskId: string): boolean {
  return transcript.some(
    (row) => row.taskId === taskId && row.author !== 'user' && (row.stopped || row.resultComplete),
  );
}

/** How the stored row says that the open turn ended, in the words of the open turns. */
export function terminalEndForOpenTurn(synced: NorivaTurn | undefined, open: OpenTurn): string | undefined {
  if (!synced || synced.taskId !== open.taskId || !isTerminalNorivaTurn(synced.status)) return undefined;
  return synced.status === 'stopped' ? 'aborted' : synced.status;
}

/** The turn that the list shows for a chat: one that has just begun here shows before the stored row knows it. */
export function rowTurnOf(synced: NorivaTurn | undefined, active?: ActiveTurn): NorivaTurn | undefined {
  if (!active?.taskId || active.taskId === synced?.taskId) return synced;
  return {
    taskId: active.taskId,
    status: active.stopping ? 'stopping' : 'running',
    startedAt: active.startedAt,
  };
}
