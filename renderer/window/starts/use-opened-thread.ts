import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import { useApi } from '../../kit/api.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { openableSession } from '../../kit/threads/session-keys.ts';
import { t } from '../../kit/translator.ts';
import type { WindowActions } from '../actions/window-actions.ts';

export interface ThreadFailure {
  message: string;
  retry: () => void;
}

/**
 * Makes a conversation of a computer's session while that is on screen, in the same step of the history. Answers why
 * it couldn't.
 */
export function useOpenedThread(
  thread: ComputerSession,
  { readAhead, inPlace }: Pick<WindowActions, 'readAhead' | 'inPlace'>,
): ThreadFailure | undefined {
  const { agents } = useApi();
  const [message, setMessage] = useState<string>();
  const hasFailed = message !== undefined;
  const { threadId } = thread;
  const open = useEffectEvent(() => agents.openComputerSession(openableSession(thread)));

  useEffect(() => {
    if (hasFailed) return;
    let isWanted = true;
    async function become() {
      const { sessionId } = await open();
      await readAhead(sessionId);
      if (!isWanted) return;
      const view = { section: 'noriva', conversationId: sessionId } as const;
      inPlace((page) => (page.view.thread?.threadId === threadId ? { ...page, view } : page));
    }
    become().catch((error) => isWanted && setMessage(failureText(error, t('app.open-failed'))));
    return () => {
      isWanted = false;
    };
  }, [threadId, hasFailed, readAhead, inPlace]);

  return useMemo(
    () => (message === undefined ? undefined : { message, retry: () => setMessage(undefined) }),
    [message],
  );
}
