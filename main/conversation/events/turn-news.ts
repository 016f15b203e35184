/** What a pull of a conversation's log brought that the user should hear of, and what of it to store. */
import { instantOf } from '../../base/values/instants.ts';
import { filledText } from '../../base/values/stored-values.ts';
import type { AgentRequest } from './agent-request.ts';
import { type AgentTurn, isLive, parseTurn, type TurnStatus } from './agent-turn.ts';
import { type SessionEvent, turnMetadata, turnVersion } from './session-event.ts';

/** A turn that ended longer ago is history, not news: the computer may have been asleep. */
export const ENDED_FRESH_MS = 5 * 60_000;

export function isFresh(time: string | undefined, now: number): boolean {
  return now - (instantOf(time) ?? now) <= ENDED_FRESH_MS;
}

/** The turns that just completed or failed. Those that no message of the user started end unannounced. */
export function endedTurns(
  held: readonly SessionEvent[],
  incoming: readonly SessionEvent[],
  now = Date.now(),
): AgentTurn[] {
  const heldStatus = new Map<string, TurnStatus>();
  for (const { taskId, status } of turnsOf(held)) heldStatus.set(taskId, status);
  const asked = incoming.filter((event) => !filledText(turnMetadata(event)?.origin));
  return turnsOf(asked).filter(({ taskId, status, finishedAt }) => {
    const hasEnded = status === 'completed' || status === 'failed';
    return hasEnded && isLive(heldStatus.get(taskId) ?? 'running') && isFresh(finishedAt, now);
  });
}

function turnsOf(events: readonly SessionEvent[]): AgentTurn[] {
  const turns: AgentTurn[] = [];
  for (const event of events) {
    const turn = parseTurn(event);
    if (turn) turns.push(turn);
  }
  return turns;
}

export interface RequestChanges {
  raised: AgentRequest[];
  /** The ids of requests that wait no more. */
  settled: string[];
}

export function requestChanges(
  held: readonly SessionEvent[],
  incoming: readonly SessionEvent[],
): RequestChanges {
  const heldRequest = new Map<string, string | undefined>();
  for (const { taskId, request } of turnsOf(held)) heldRequest.set(taskId, request?.id);
  const changes: RequestChanges = { raised: [], settled: [] };
  for (const { taskId, request } of turnsOf(incoming)) {
    const before = heldRequest.get(taskId);
    if (before === request?.id) continue;
    if (before !== undefined) changes.settled.push(before);
    if (request) changes.raised.push(request);
  }
  return changes;
}

/** A live frame may have brought a turn further than the log that was being pulled meanwhile. */
export function keepNewestTurns(
  incoming: readonly SessionEvent[],
  stored: readonly SessionEvent[],
): SessionEvent[] {
  const storedVersion = new Map(stored.map((event) => [event.id, turnVersion(event)]));
  return incoming.filter((event) => {
    const version = turnVersion(event);
    const held = storedVersion.get(event.id);
    return version === undefined || held === undefined || held <= version;
  });
}
