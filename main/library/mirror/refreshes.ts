/** Reads that bring what is held up to date. One that the line has failed is made again until it succeeds. */
import { outcomeUnknown } from '../../account/back-end/quarro-api-error.ts';
import { assertCurrent, background, type LibraryScope } from './scope.ts';
import { workThrough } from './workers.ts';

const AGAIN_AFTER_MS = 30_000;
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
  answer: () => Answer,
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

/** For what has failed for a reason that will pass. */
export function refreshLater(
  scope: LibraryScope,
  key: string,
  refresh: () => Promise<unknown>,
  failure: unknown,
): void {
  if (!outcomeUnknown(failure)) return;
  scope.missed.set(key, refresh);
  scope.missedTurn ??= scope.deps.schedule(() => background(refreshMissed(scope)), AGAIN_AFTER_MS);
}

export function refreshMissed(scope: LibraryScope): Promise<void> {
  scope.missedTurn?.cancel();
  scope.missedTurn = undefined;
  const missed = [...scope.missed];
  scope.missed.clear();
  return workThrough(scope, missed, {
    count: CONCURRENCY,
    work: ([key, refresh]) => refreshing(scope, key, refresh),
    complaint: '[library] refreshing what was missed failed again:',
  });
}
