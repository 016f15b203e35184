import { useEffect, useEffectEvent, useMemo } from 'react';
import type { RecordingDetail } from '../../../main/library/records/session-detail.ts';
import { useApi } from '../../kit/api.tsx';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { ofSession } from '../../kit/data/library-changes.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import { processingCopy } from '../../kit/sessions/processing-copy.ts';
import { readDetail } from '../commands/known-session.ts';

export const PROCESSING_REFRESH_MS = 10_000;

/** A session with its notes and the beginning of its transcript. While it is being worked on, it is asked after. */
export function useSessionDetail(sessionId: string): CachedRead<RecordingDetail> {
  const api = useApi();
  const read = useAsync(
    () => readDetail(api, sessionId),
    `session:${sessionId}`,
    ['sessions', 'files', 'events'],
    useMemo(() => ofSession(sessionId), [sessionId]),
  );

  const processing = read.data?.session.processing;
  const isMoving = processing !== undefined && processingCopy(processing)?.moving === true;
  const ask = useEffectEvent(async () => {
    await api.library.refreshSession(sessionId).catch(() => {});
    read.refresh();
  });
  useEffect(() => {
    if (!isMoving) return;
    const timer = setInterval(() => ask(), PROCESSING_REFRESH_MS);
    return () => clearInterval(timer);
  }, [isMoving]);

  return read;
}
