/**
 * Reads that bring what is held up to date. One that the line has failed is made again until it succeeds, and so is what
 * was kept from the back end.
 */
import { failureOf } from '../../account/stores/outbox-writes.ts';
import { assertCurrent, background, isCurrent, type LibraryScope } from './scope.ts';
import { workThrough } from './workers.ts';

const AGAIN_AFTER_MS = 30_000;
/** Each turn in a row waits twice as long as the one before, up to eight minutes. */
const MOST_DOUBLINGS = 4;
const CONCURRENCY = 3;

/**
 * Answers from what is held and refreshes it meanwhile; waits only when there is nothing to answer from. What a refresh
 * brings makes the page read again: where each may bring more, a `rest` keeps that from going round as fast as the back
 * end can answer.
 */
export async function readThrough<Answer>(
  scope: LibraryScope,
  key: string,
  isHeld: boolean,
  refresh: () => Promise<unknown>,
  answer: () => Answer | Promise<Answer>,
  rest = 0,
): Promise<Answer> {
  if (isHeld) scope.pace({ key, rest, step: () => background(refreshing(scope, key, refresh)) });
  else await refresh();
  assertCurrent(scope);
  return answer();
}

export async function refreshing(
  scope: LibraryScope,
  key: string,
  refresh: () => Promise<unknown>,
): Promise<void> {
  try {
    await refresh();
  } catch (failure) {
    refreshLater(scope, key, refresh, failure);
    throw failure;
  }
}

/** For what has failed for a reason that may pass: the line, a busy service, a full disk. */
export function refreshLater(
  scope: LibraryScope,
  key: string,
  refresh: () => Promise<unknown>,
  failure: unknown,
): void {
  if (failureOf(failure) !== 'refused') tryLater(scope, key, refresh);
}

/** Takes its turn with all else that was missed, each time after a longer pause. */
export function tryLater(scope: LibraryScope, key: string, refresh: () => Promise<unknown>): void {
  if (!isCurrent(scope) || scope.store.isOver()) return;
  scope.missed.set(key, refresh);
  const pause = AGAIN_AFTER_MS * 2 ** Math.min(scope.missedTurns, MOST_DOUBLINGS);
  scope.missedTurn ??= scope.deps.schedule(() => background(takeTurn(scope)), pause);
}

async function takeTurn(scope: LibraryScope): Promise<void> {
  await refreshMissed(scope, takeMissed(scope, scope.missedTurns + 1));
  if (scope.missed.size === 0) scope.missedTurns = 0;
}

/** Whoever takes them sees to them. */
export function takeMissed(scope: LibraryScope, turns = 0): LibraryScope['missed'] {
  scope.missedTurn?.cancel();
  scope.missedTurn = undefined;
  scope.missedTurns = turns;
  const missed = new Map(scope.missed);
  scope.missed.clear();
  return missed;
}

export function refreshMissed(scope: LibraryScope, missed: LibraryScope['missed']): Promise<void> {
  return workThrough(scope, [...missed], {
    count: CONCURRENCY,
    work: ([key, refresh]) => refreshing(scope, key, refresh),
    complaint: '[library] refreshing what was missed failed again:',
  });
}
