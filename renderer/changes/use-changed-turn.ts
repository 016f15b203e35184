import { useMemo } from 'react';
import { turnsOf } from '../../main/conversation/message-list/conversation-message.ts';
import type { ConversationAgent } from '../../main/conversation/threads/agent-providers.ts';
import { isEdit, type UndoOffer, undoOffer } from '../conversation/changes/changed-files.ts';
import type { ChangesTarget } from '../conversation/changes/changes-target.ts';
import { useSettled } from '../conversation/streaming/use-streaming.ts';
import { useSame } from '../kit/data/use-same.ts';
import { useAgentsStatus } from '../kit/status/agents.ts';
import { useConversation } from '../kit/threads/use-conversation.ts';
import { changesOfAll, changesOfTurn, type TurnChanges } from './changed-turn.ts';

export interface ChangedTurn extends TurnChanges {
  /** The conversation has been read. */
  loaded: boolean;
  title?: string;
  provider?: ConversationAgent;
  /** The label of its folder. */
  folder?: string;
  /** It runs on this computer. */
  local: boolean;
  offer?: UndoOffer;
}

export function useChangedTurn({ sessionId, taskId }: ChangesTarget): ChangedTurn {
  const read = useConversation(sessionId);
  const { devices, thisMacId } = useAgentsStatus();
  const loaded = read.status === 'ready';
  const ofAgent = read.data?.provider === 'tovra' ? undefined : read.data;
  const { provider, messages, deviceId, workspaceLabel } =
    useSettled(ofAgent ?? undefined, isEdit).settled ?? {};
  const undoAgents = devices.find((device) => device.deviceId === deviceId)?.undoAgents;

  const changes = useMemo((): TurnChanges => {
    if (!messages || !provider) return { files: [] };
    return taskId ? changesOfTurn(provider, messages, taskId) : changesOfAll(provider, messages);
  }, [provider, messages, taskId]);
  const offer = useMemo(
    () =>
      provider && messages && taskId ? undoOffer(provider, turnsOf(messages), taskId, undoAgents) : undefined,
    [provider, messages, taskId, undoAgents],
  );

  // A running turn tells of every step; the diff that is being read is parsed again only when its own file changed.
  return useSame({
    ...useSame(changes),
    offer,
    loaded,
    title: read.data?.title,
    provider,
    folder: workspaceLabel,
    local: Boolean(deviceId) && deviceId === thisMacId,
  });
}
