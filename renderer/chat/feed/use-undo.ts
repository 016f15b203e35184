import { useMemo } from 'react';
import type { OnUndo } from '../../conversation/steps/undo-store.ts';
import { useApi } from '../../kit/api.tsx';

/** Takes back a change that the product AI made to a file, once there is a chat that it was made in. */
export function useUndo(chatId: string | undefined): OnUndo | undefined {
  const { agents } = useApi();
  return useMemo((): OnUndo | undefined => {
    if (chatId === undefined) return undefined;
    return ({ deviceId, checkpointId }) => agents.undoChange(chatId, deviceId, checkpointId);
  }, [agents, chatId]);
}
