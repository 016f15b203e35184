import type { SessionPage } from '../../account/back-end/sessions.ts';
import { readAll, recordOf } from '../../base/values/stored-values.ts';
import { isText } from '../../base/values/whole-record.ts';
import { readSession, type SessionRecord } from '../../conversation/events/session-record.ts';
import { reconcileNorivaOpenTurn } from '../chats/running-turn.ts';
import { answeredMark, answeredRows, type Pulled, pagesOf, ROWS_IN_A_WRITE } from '../mirror/refresh.ts';
import { announce, inSlices, type LibraryScope } from '../mirror/scope.ts';
import { moveCursors } from './read-cursors.ts';
import { announceNames, isRenamed, keepsSessionSnapshot } from './session-rows.ts';

/**
 * Pulls the changed sessions. It removes none: one that was deleted elsewhere leaves with its notice, or with a 404.
 */
export async function pullSessions(scope: LibraryScope, since: string): Promise<Pulled<SessionRecord>> {
  const { api, monotonic } = scope.deps;
  const beganAt = monotonic();
  const changed: SessionRecord[] = [];
  let first: SessionPage | undefined;
  let hasNewNames = false;

  const ask = (cursor?: string) => api.syncSessions(since, cursor);
  for await (const page of pagesOf(scope, ask, 'The session sync cursor did not advance.')) {
    first ??= page;
    if (page.syncHighWaterMark !== first.syncHighWaterMark) {
      throw new Error('The session sync window moved between pages.');
    }
    changed.push(...answeredRows(page.sessions, readSession));
  }

  return {
    changed,
    since: answeredMark(first?.syncHighWaterMark),
    keep(row) {
      const isKept = keepsSessionSnapshot(scope, row, beganAt);
      hasNewNames ||= isKept && isRenamed(scope, row);
      return isKept;
    },
    async afterwards(kept) {
      if (hasNewNames) announceNames(scope);
      for (const session of kept) reconcileNorivaOpenTurn(scope, session);
      await takeReads(scope, first?.reads);
    },
  };
}

async function takeReads(scope: LibraryScope, reads: unknown): Promise<void> {
  const cursors = readAll(reads, (entry) => {
    const { sessionId, readThrough } = recordOf(entry);
    return isText(sessionId) && isText(readThrough) ? { sessionId, readThrough, sent: true } : undefined;
  });
  let moved = false;
  await inSlices(scope, cursors, ROWS_IN_A_WRITE, (slice) => {
    moved = moveCursors(scope, slice) || moved;
  });
  if (moved) announce(scope, { kind: 'sessions' });
}
