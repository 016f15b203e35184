import type { ReactNode } from 'react';
import { present } from '../../../../main/base/values/stored-values.ts';
import type { UserMessage } from '../../../../main/conversation/message-list/conversation-message.ts';
import type { ShownMessage } from '../../../composer/replies/reply-target.ts';
import { MessageBasis } from '../../replies/message-basis.tsx';
import { type Replying, ReplyProvider } from '../../replies/reply-context.ts';
import { ReplyFrame } from '../../replies/reply-frame.tsx';
import { PlusChips } from '../sent/plus-chips.tsx';
import { sentTodos } from '../sent/sent-text.ts';
import { AgentMessageBubble } from './agent-message-bubble.tsx';

interface NorivaMessageProps {
  message: UserMessage;
  name?: string;
  replying?: Replying;
  /** The agent that is at work. */
  working?: string;
  status?: ReactNode;
  after?: ReactNode;
  onOpenAuthor?: () => void;
  /** What it carries is shown as chips that open. */
  todoOpen?: boolean;
}

/** A message of the product AI inside an agent's conversation. */
export function NorivaMessage({ message, replying, working, todoOpen, ...bubble }: NorivaMessageProps) {
  const reply = framed(message, working);
  return (
    <ReplyProvider value={replying}>
      <ReplyFrame message={reply}>
        <AgentMessageBubble
          {...bubble}
          provider="noriva"
          text={todoOpen && message.todo?.instruction ? '' : message.text}
          timestamp={message.createdAt}
          reply={reply}
          above={todoOpen && <PlusChips todos={sentTodos(message)} />}
          below={
            <>
              {todoOpen && <PlusChips sources={message.sources} />}
              <MessageBasis message={reply} />
            </>
          }
        />
      </ReplyFrame>
    </ReplyProvider>
  );
}

function framed(message: UserMessage, agent: string | undefined): ShownMessage | undefined {
  const { messageId, text, thread, replyTo } = message;
  if (!messageId) return undefined;
  const notes = message.replyBasis === 'notes' || undefined;
  return present({
    messageId,
    author: 'noriva',
    text,
    conversationId: thread?.by === 'thread' ? undefined : thread?.source,
    replyTo,
    basis: notes || agent ? present({ notes, agent }) : undefined,
  });
}
