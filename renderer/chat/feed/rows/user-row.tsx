/*
 * Draws a message that the user wrote. UserRow first builds what any such message has, and returns
 * with that in a chat without proposals. Otherwise it adds what the message carried, such as
 * forwarded messages and files, and a message that went to threads passes through AddressedMessage
 * to get its recipients. The parts that show threads read the room from context by themselves, so
 * UserRow doesn't depend on it.
 */
import type { ComposedView } from '../../../../main/conversation/message/composition.ts';
import type { ForwardedMessages } from '../../../../main/conversation/message/handed-context.ts';
import { composedFiles } from '../../../composer/sending/composed-files.ts';
import { turnReply } from '../../../conversation/messages/agents/thread-folds.ts';
import { sentText } from '../../../conversation/messages/sent/sent-text.ts';
import { sentRecipients } from '../../../conversation/messages/threads/address-chip.tsx';
import { UserTurn, type UserTurnProps } from '../../../conversation/messages/user-turn.tsx';
import { SentFiles } from '../../../conversation/outputs/sent-files.tsx';
import { ForwardCard } from '../../../conversation/rooms/forward-card.tsx';
import { NORIVA } from '../../../conversation/rooms/room.ts';
import { t } from '../../../kit/translator.ts';
import type { RowProps } from './chat-row.tsx';
import { Receipt } from './receipt.tsx';
import { useThreadChips } from './row-setting.ts';

export function UserRow(props: RowProps) {
  const { row, setting, receipt, onItsWay } = props;
  // The part that is shown in both kinds of chat. onItsWay turns from a flag into the word that
  // UserTurn expects.
  const message: UserTurnProps = {
    text: row.text,
    taskId: row.taskId,
    timestamp: row.timestamp,
    ring: row.fromRing,
    onItsWay: onItsWay ? 'sending' : undefined,
    reply: turnReply(row, 'user'),
    status: receipt && <Receipt id={receipt} />,
  };
  if (!setting.proposals) return <UserTurn {...message} />;

  // The order matters: what sentText returns replaces the same fields of the plain message, and
  // the three fields after it have the last word. The thread's message id goes before the row's
  // own.
  const carrying: UserTurnProps = {
    ...message,
    ...sentText(row, setting.chatId),
    messageId: row.thread?.messageId ?? row.messageId,
    forward: row.forwarded && <Forward forwarded={row.forwarded} />,
    files: row.composed && filesOf(row.composed, setting.chatId),
  };
  return row.thread ? <AddressedMessage {...props} message={carrying} /> : <UserTurn {...carrying} />;
}

/** Apart, so that only the messages that went to threads are drawn again when the room changes. */
function AddressedMessage({ row, setting, receipt, message }: RowProps & { message: UserTurnProps }) {
  // Adds the one thing that needs the room, the recipients. The receipt's id goes along as readId,
  // and roomId is this chat.
  const { thread, composed } = row;
  const address = { ...useThreadChips(), readId: receipt, messageId: message.messageId };
  return (
    <UserTurn {...message} to={sentRecipients({ ...address, thread, composed, roomId: setting.chatId })} />
  );
}

/**
 * A component and not a helper, so that the context is read only for messages that forward
 * something. Opening a thread passes on whether its provider is the product AI.
 */
function Forward({ forwarded }: { forwarded: ForwardedMessages }) {
  const { room, whoIs, onOpen } = useThreadChips();
  return (
    <ForwardCard
      forwarded={forwarded}
      recipient={t('ask.noriva')}
      room={room}
      whoIs={whoIs}
      onOpen={(sessionId, provider) => onOpen?.(sessionId, provider === NORIVA)}
    />
  );
}

/** Files are kept with the first thread that the message went to. */
function filesOf(composed: ComposedView, chatId: string) {
  // Cards and chips count together: no cards and two chips still draw the files, and only none of
  // either gives undefined. With mentions of s1 and s2 the files are looked up under s1, and with
  // no mention under the chat itself.
  const { cards, chips } = composedFiles(composed);
  if (cards.length + chips.length === 0) return undefined;
  return <SentFiles sessionId={composed.mentions[0]?.sessionId ?? chatId} files={cards} named={chips} />;
}
