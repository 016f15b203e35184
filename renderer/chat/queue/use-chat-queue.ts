import { useEffect, useMemo, useState } from 'react';
import type { ChatQueue } from '../../../main/chat/chat-queue.ts';
import { useApi } from '../../kit/api.tsx';
import { useStore } from '../../kit/data/store.ts';
import { createQueueReader } from './queue-reader.ts';
import { type Steers, withQueueSteers, withSteer } from './steers.ts';

export function useChatQueue(sessionId: string | undefined) {
  const api = useApi();
  const reader = useMemo(() => createQueueReader(api, sessionId), [api, sessionId]);
  useEffect(() => reader.follow(), [reader]);
  return { reader, queue: useStore(reader.shown) };
}

const NO_STEERS: Steers = new Map();

export function useChatSteers(sessionId: string | undefined, queue: ChatQueue | undefined): Steers {
  const { chat } = useApi();
  const [heard, setHeard] = useState({ sessionId, steers: NO_STEERS });
  if (heard.sessionId !== sessionId) setHeard({ sessionId, steers: NO_STEERS });

  useEffect(
    () =>
      chat.onSteer((steer) =>
        setHeard((last) =>
          steer.sessionId === last.sessionId ? { ...last, steers: withSteer(last.steers, steer) } : last,
        ),
      ),
    [chat],
  );
  return useMemo(() => withQueueSteers(heard.steers, queue), [heard.steers, queue]);
}
