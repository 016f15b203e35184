import { useCallback, useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import { useApi } from '../../kit/api.tsx';
import { visible } from '../../kit/page/presence.ts';
import { createHistoryReader, type HistoryStatus } from './history-reader.ts';

const REFRESH_MS = 30_000;

/**
 * Keeps an open conversation's history fresh. `thread` is given while the conversation shows a session that is read
 * from its computer directly; that has no status.
 */
export function useThreadHistory(sessionId: string | undefined, thread?: ComputerSession) {
  const { agents } = useApi();
  const [answer, setAnswer] = useState<{ of: string; status?: HistoryStatus }>();
  const isDirect = thread !== undefined;

  const reader = useMemo(() => {
    if (!sessionId || isDirect) return undefined;
    return createHistoryReader(
      () => agents.refreshHistory(sessionId),
      (status) => setAnswer({ of: sessionId, status }),
    );
  }, [agents, sessionId, isDirect]);

  const readThread = useCallback(() => {
    if (thread) agents.readComputerThread(thread).catch(() => {});
  }, [agents, thread]);
  const read = useEffectEvent(() => (reader ? reader.read() : readThread()));

  // One that fails is made up for by the next, and changes still arrive meanwhile.
  const keepFollowing = useEffectEvent((id: string) => {
    (thread ? agents.keepFollowingThread(thread) : agents.keepFollowing(id)).catch(() => {});
  });

  useEffect(() => {
    if (!sessionId) return;
    if (reader) reader.read();
    else keepFollowing(sessionId);
    const timer = setInterval(() => visible() && keepFollowing(sessionId), REFRESH_MS);
    const focused = () => read();
    window.addEventListener('focus', focused);
    return () => {
      reader?.close();
      clearInterval(timer);
      window.removeEventListener('focus', focused);
    };
  }, [sessionId, reader]);

  const retry = useCallback(() => {
    if (reader) reader.retry();
    else readThread();
  }, [reader, readThread]);

  return { status: reader && answer?.of === sessionId ? answer?.status : undefined, retry };
}
