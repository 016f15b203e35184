import { IdleReturnNotice } from '../../conversation/main-chat/idle-return-notice.tsx';
import { useLeftConversation } from '../../conversation/main-chat/left-conversation.ts';
import { useProposalsOn } from '../../kit/status/proposals.ts';
import { AgentThreadTray } from '../../work/threads/agent-thread-tray.tsx';
import type { AgentConversationViewProps } from './pane-inputs.ts';

interface PaneTrayProps {
  inputs: AgentConversationViewProps;
  isMain: boolean;
  typing?: readonly string[];
}

/** The threads that this one started. In the main chat it also leads back to where the user was. */
export function PaneTray({ inputs: { sessionId, onOpenThread }, isMain, typing }: PaneTrayProps) {
  const proposalsOn = useProposalsOn();
  const left = useLeftConversation();
  if (!proposalsOn || !onOpenThread) return null;
  const notices = isMain && left ? [<IdleReturnNotice key="left" left={left} />] : undefined;
  return <AgentThreadTray sessionId={sessionId} onOpen={onOpenThread} typing={typing} notices={notices} />;
}
