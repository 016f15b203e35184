/** Messages between this chat and other threads. */
import { replyInDraft } from '../../../composer/replies/reply-in-draft.ts';
import { replyTargetOf } from '../../../composer/replies/reply-target.ts';
import { PlusChips } from '../../../conversation/messages/sent/plus-chips.tsx';
import { sentTodos } from '../../../conversation/messages/sent/sent-text.ts';
import { GroupMessage } from '../../../conversation/messages/threads/group-message.tsx';
import { NORIVA } from '../../../conversation/rooms/room.ts';
import styles from '../feed.module.css';
import { recipientsOf } from '../rules/feed-rows.ts';
import type { RowProps } from './chat-row.tsx';
import { Receipt } from './receipt.tsx';
import { useThreadChips } from './row-setting.ts';

/**
 * Draws a message that a thread wrote. The sender is taken out of its recipients: from s1 to s1
 * and s2, only s2 is shown. Opening it passes on whether the author is the product AI.
 */
export function FromThreadRow(props: RowProps & { author: { sessionId: string; provider?: string } }) {
  const { row, author, setting } = props;
  const { whoIs, room, onOpen } = useThreadChips();
  const { sessionId } = author;
  const { replyDraft } = setting;
  const messageId = row.thread?.messageId;
  const thread = room?.rows.get(sessionId);

  // A reply needs a draft to go into, the thread's row in the room and the message's id. If one is
  // missing, onReply is undefined.
  const reply =
    replyDraft && thread && messageId
      ? () => {
          // The author's thread is also the conversation that the answer goes to.
          const message = { messageId, author: thread.provider, text: row.text, conversationId: sessionId };
          replyInDraft(replyDraft, replyTargetOf(message), thread);
        }
      : undefined;

  return (
    <GroupMessage
      {...messageOf(props)}
      author={author}
      to={row.thread?.to.filter((recipient) => recipient.sessionId !== sessionId)}
      whoIs={whoIs}
      elsewhere
      onOpen={() => onOpen?.(sessionId, whoIs(author).provider === NORIVA)}
      onReply={reply}
    />
  );
}

/** The product AI's own message. A step of a sent plan finds it by the threads that it went to. */
export function ToThreadsRow(props: RowProps) {
  // The recipients are joined with spaces in data-sent-to, so one element can be found by any of
  // several threads.
  const { row, setting } = props;
  const { whoIs } = useThreadChips();
  // RowBody sends only messages here whose source is this chat, so the chat's own id is the right
  // author.
  const author = { sessionId: setting.chatId, provider: NORIVA };
  return (
    <div className={styles.block} data-sent-to={recipientsOf(row).join(' ')}>
      <GroupMessage {...messageOf(props)} author={author} to={row.thread?.to} whoIs={whoIs} />
      <PlusChips todos={sentTodos(row)} sources={row.sources} />
    </div>
  );
}

/**
 * What both directions share. self is this chat's id, whichever side wrote. A row without a
 * receipt gets no status, and the Receipt here has no briefs to show, as no hand-offs are passed.
 */
function messageOf({ row: { text, timestamp, thread }, receipt, setting }: RowProps) {
  const status = receipt && <Receipt id={receipt} />;
  return { text, timestamp, messageId: thread?.messageId, status, self: setting.chatId };
}
