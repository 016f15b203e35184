import { inBatches } from '../../base/values/batches.ts';
import { AuthRequiredError, StaleSessionError } from '../sign-in/sign-in-errors.ts';
import { type Call, post } from './operation.ts';

const DELETE_SESSIONS_BATCH = 5;
/** Deleting takes the audio, the transcripts and the notes of each session with it. */
const DELETE_SESSIONS_TIMEOUT_MS = 120_000;

export interface SessionDeletion {
  sessionId: string;
  /** The HTTP status for this session; 0 where its request failed. */
  status: number;
}

export const sessionDeletion = {
  deleteSessionBatch: post(
    '/sessions/batch-delete',
    (sessionIds: string[]) => ({ body: { sessionIds }, timeoutMs: DELETE_SESSIONS_TIMEOUT_MS }),
    (answer: { results: SessionDeletion[] }) => answer.results,
  ),
};

/** Deletes in small batches. A failed one costs only its own sessions, as long as any other was answered. */
export async function deleteSessions(
  call: Call,
  generation: () => number,
  sessionIds: readonly string[],
): Promise<SessionDeletion[]> {
  const owner = generation();
  const results: SessionDeletion[] = [];
  const failures: unknown[] = [];
  const batches = inBatches(sessionIds, DELETE_SESSIONS_BATCH);
  for (const batch of batches) {
    if (generation() !== owner) throw new StaleSessionError();
    try {
      results.push(...(await call(sessionDeletion.deleteSessionBatch, batch)));
    } catch (failure) {
      if (failure instanceof StaleSessionError || failure instanceof AuthRequiredError) throw failure;
      failures.push(failure);
      results.push(...batch.map((sessionId) => ({ sessionId, status: 0 })));
    }
  }
  if (failures.length > 0 && failures.length === batches.length) throw failures[0];
  return results;
}
