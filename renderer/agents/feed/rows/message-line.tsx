import { memo, type ReactNode } from 'react';
import type { UserMessage } from '../../../../main/conversation/message-list/conversation-message.ts';
import { agentDraftKey } from '../../../composer/draft/draft-keys.ts';
import { useGroupChatOn } from '../../../composer/recipients/group-chat.ts';
import { replyInDraft } from '../../../composer/replies/reply-in-draft.ts';
import { replyTargetOf } from '../../../composer/replies/reply-target.ts';
import { NorivaMessage } from '../../../conversation/messages/agents/noriva-message.tsx';
import { GroupMessage } from '../../../conversation/messages/threads/group-message.tsx';
import { useReply } from '../../../conversation/replies/reply-context.ts';
import { useFeed, useMembers } from '../feed-context.ts';
import type { MessageRow } from '../feed-rows.ts';
import { type Delivery, undeliveredLine, waitingLine } from './delivery-line.tsx';
import { Forwarded } from './forwarded.tsx';
import { Receipt } from './receipt.tsx';
import { UsersMessage } from './users-message.tsx';

interface MessageLineProps extends Omit<MessageRow, 'key'>, Delivery {
  agentRuns: boolean;
}

/** A message to the agent, or from it to another thread, with the line that says what became of it. */
export const MessageLine = memo(function MessageLine(props: MessageLineProps) {
  const { kind, message } = props;
  const feed = useFeed();
  const tellsOfFailure = kind !== 'user' || feed.proposalsOn;
  const after = waitingLine(props, feed) ?? (tellsOfFailure ? undeliveredLine(props, feed) : undefined);

  if (kind === 'noriva')
    return <MessageFromNoriva message={message} after={after} agentRuns={props.agentRuns} />;
  if (kind === 'thread') return <MessageFromThread message={message} after={after} inBlock={props.inBlock} />;
  return <UsersMessage message={message} after={after} review={props.review} />;
});

interface Written {
  message: UserMessage;
  after: ReactNode;
}

function MessageFromNoriva({ message, after, agentRuns }: Written & { agentRuns: boolean }) {
  const { provider, chatSessionId, proposalsOn, onOpenChat } = useFeed();
  const { whoIs } = useMembers();
  const replying = useReply();
  const source = message.thread?.by === 'thread' ? undefined : message.thread?.source;
  return (
    <NorivaMessage
      message={message}
      name={source && whoIs({ sessionId: source, provider: 'noriva' }).name}
      replying={source || chatSessionId ? replying : undefined}
      working={agentRuns ? provider : undefined}
      status={<Receipt id={message.id} />}
      after={after}
      onOpenAuthor={source && onOpenChat ? () => onOpenChat(source) : undefined}
      todoOpen={proposalsOn}
    />
  );
}

function MessageFromThread({ message, after, inBlock }: Written & { inBlock: boolean }) {
  const { sessionId, writesToOthers, onOpenChat, onOpenThread } = useFeed();
  const { whoIs, room } = useMembers();
  const groupChatOn = useGroupChatOn();
  const { id, text, createdAt, thread, forwarded, messageId = thread?.messageId } = message;
  if (thread?.by !== 'thread') return null;

  const { author } = thread;
  const elsewhere = author.sessionId !== sessionId;
  const open = whoIs(author).provider === 'noriva' ? onOpenChat : onOpenThread;
  const row = elsewhere && writesToOthers && groupChatOn ? room.rows.get(author.sessionId) : undefined;
  const target =
    row &&
    messageId &&
    replyTargetOf({ messageId, author: row.provider, text, conversationId: row.sessionId });

  return (
    <GroupMessage
      text={text}
      timestamp={createdAt}
      messageId={messageId}
      author={author}
      to={thread.to.filter((each) => each.sessionId !== author.sessionId && each.sessionId !== sessionId)}
      inBlock={inBlock}
      whoIs={whoIs}
      elsewhere={elsewhere}
      onOpen={elsewhere && open ? () => open(author.sessionId) : undefined}
      status={<Receipt id={id} />}
      forward={forwarded && <Forwarded forwarded={forwarded} />}
      undelivered={after}
      self={sessionId}
      onReply={target ? () => replyInDraft(agentDraftKey(sessionId), target, row) : undefined}
    />
  );
}
