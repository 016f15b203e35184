/*
 * Reads one agent's conversation and shows its newest turn, an error with a retry, or a fixed text
 * when the conversation is null. The turn is picked before the early returns because the hook that
 * marks it as read needs it and has to run on each drawing.
 */
import { newestTurn } from '../../../../main/conversation/message-list/conversation-message.ts';
import { AgentTurnView } from '../../../conversation/turn/agent-turn-view.tsx';
import type { TurnDevice } from '../../../conversation/turn/status/turn-presentation.ts';
import { ErrorNotice } from '../../../kit/feedback/error-notice.tsx';
import { useMarkRead } from '../../../kit/page/presence.ts';
import { useConversation } from '../../../kit/threads/use-conversation.ts';
import { NOT_ON_THIS_MAC, stampsReply } from './work-lines.ts';

interface AgentBodyProps {
  sessionId: string;
  device?: TurnDevice;
  onOpen?: () => void;
}

/** The newest turn of an agent's conversation. Seeing its end here counts as reading it. */
export function AgentBody({ sessionId, device, onOpen }: AgentBodyProps) {
  const read = useConversation(sessionId);
  const conversation = read.data;
  // A conversation with the provider "tovra" gives no turn, so nothing is drawn for it.
  const turn =
    conversation && conversation.provider !== 'tovra' ? newestTurn(conversation.messages) : undefined;
  useMarkRead(sessionId, conversation ?? {}, turn !== undefined && stampsReply(turn));
  if (read.status === 'error') return <ErrorNotice message={read.message} onRetry={read.reload} />;
  // Only null gets this text; undefined falls through to the last line and draws nothing.
  if (conversation === null) return NOT_ON_THIS_MAC;
  return turn && <AgentTurnView turn={turn} headless remote={{ onOpen }} requestElsewhere device={device} />;
}
