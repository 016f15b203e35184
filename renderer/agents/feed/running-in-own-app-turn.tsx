import { type ReactNode, useMemo } from 'react';
import type { OwnAppTurn } from '../../../main/conversation/threads/agent-info.ts';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import { UserTurn } from '../../conversation/messages/user-turn.tsx';
import { AgentTurnView } from '../../conversation/turn/agent-turn-view.tsx';
import type { ShownTurn } from '../../conversation/turn/rules/shown-turn.ts';

interface RunningInOwnAppTurnProps {
  provider: ConversationAgent;
  running: OwnAppTurn;
  backgroundLine?: ReactNode;
}

/** The agent is working in its own application: all that is known here is what it was asked. */
export function RunningInOwnAppTurn({
  provider,
  running: { user, at },
  backgroundLine,
}: RunningInOwnAppTurnProps) {
  const turn = useMemo<ShownTurn>(
    () => ({ taskId: '', provider, status: 'running', text: '', startedAt: at, inOwnApp: true }),
    [provider, at],
  );
  return (
    <>
      <UserTurn text={user} timestamp={at} />
      <AgentTurnView turn={turn} backgroundLine={backgroundLine} />
    </>
  );
}
