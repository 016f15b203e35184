import { useCallback, useState } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { useApi } from '../../kit/api.tsx';
import { canStop } from './rules/tray-entries.ts';

export interface StopTurns {
  /** Never fails: a turn that wasn't stopped simply offers it again. */
  stop: (rows: readonly AgentConversationRow[]) => Promise<void>;
  stopping: (row: AgentConversationRow) => boolean;
}

/** A turn reads as stopping from the press on. The mark is its task's, so that the next turn doesn't inherit it. */
export function useStopTurns(): StopTurns {
  const { agents } = useApi();
  const [asked, setAsked] = useState<ReadonlyMap<string, string>>(new Map());

  const stop = useCallback<StopTurns['stop']>(
    async (rows) => {
      const turns = rows
        .filter(canStop)
        .map(({ sessionId, runningTaskId }) => [sessionId, runningTaskId] as const);
      if (turns.length === 0) return;
      const unmark = (taskId: string) =>
        setAsked((marks) => new Map([...marks].filter(([, marked]) => marked !== taskId)));
      setAsked((marks) => new Map([...marks, ...turns]));
      await Promise.all(
        turns.map(([sessionId, taskId]) => agents.stop(sessionId, taskId).catch(() => unmark(taskId))),
      );
    },
    [agents],
  );

  function stopping({ running, stopping, sessionId, runningTaskId }: AgentConversationRow) {
    return (
      running &&
      (stopping === true || (runningTaskId !== undefined && asked.get(sessionId) === runningTaskId))
    );
  }

  return { stop, stopping };
}
