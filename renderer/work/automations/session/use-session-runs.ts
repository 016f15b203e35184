import { useEffect, useRef } from 'react';
import { useApi } from '../../../kit/api.tsx';
import { useCached } from '../../../kit/data/use-cached.ts';

export const RUN_REFRESH_MS = 5000;
export const MAX_RUN_READS = 60;

/** A session's runs. Nothing tells of one that begins or ends, so they are asked for again while one is expected. */
export function useSessionRuns(sessionId: string, notesPending: boolean) {
  const { automations } = useApi();
  const read = useCached(() => automations.sessionRuns(sessionId), `session-runs:${sessionId}`, {
    keep: true,
  });
  // It is another function for each session, and only then.
  const { data: runs = [], reload } = read;

  const isWaiting = notesPending || runs.some(({ status }) => status === 'running');
  useEffect(() => (isWaiting ? keepReading(reload) : undefined), [isWaiting, reload]);

  const wasPending = useRef(notesPending);
  useEffect(() => {
    if (wasPending.current && !notesPending) reload();
    wasPending.current = notesPending;
  }, [notesPending, reload]);

  return { runs, reload };
}

/** Reads again for some five minutes: notes may never come. Answers how to stop sooner. */
export function keepReading(read: () => void): () => void {
  let reads = 0;
  const timer = setInterval(() => {
    read();
    if (++reads >= MAX_RUN_READS) clearInterval(timer);
  }, RUN_REFRESH_MS);
  return () => clearInterval(timer);
}
