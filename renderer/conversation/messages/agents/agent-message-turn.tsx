import { fullName } from '../../../kit/threads/agent-names.ts';
import { useReply } from '../../replies/reply-context.ts';
import { ReplyFrame } from '../../replies/reply-frame.tsx';
import { AgentMessageBubble } from './agent-message-bubble.tsx';
import { ThreadFold } from './thread-fold.tsx';
import type { FollowTurn } from './thread-folds.ts';

interface AgentMessageTurnProps {
  row: FollowTurn;
  onToggle: (foldId: string) => void;
  /** Opens the agent's thread. */
  onOpen?: (conversationId: string) => void;
}

/** A row of a chat that an agent wrote, or the fold that begins with it. */
export function AgentMessageTurn({ row, onToggle, onOpen }: AgentMessageTurnProps) {
  const replying = useReply();
  const { fold, agentMessage, text } = row;
  if (fold) return <ThreadFold fold={fold} onToggle={() => onToggle(fold.id)} />;
  if (!agentMessage) return null;

  const { messageId, conversationId } = agentMessage;
  const provider = replying?.providerOf(conversationId);
  const thread = provider && replying?.conversations.find(({ sessionId }) => sessionId === conversationId);
  const reply = provider && { messageId, author: provider, text, conversationId };
  const open = onOpen && (() => onOpen(conversationId));
  return (
    <ReplyFrame message={reply}>
      <AgentMessageBubble
        text={text}
        provider={provider}
        name={thread && fullName(thread.provider, thread.title)}
        timestamp={row.timestamp}
        reply={reply}
        onOpen={open}
        onOpenAuthor={open}
      />
    </ReplyFrame>
  );
}
