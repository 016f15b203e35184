/** How each thread that a message went to stands, as its chip says it. */
import { nameOfRecipient } from '../../../composer/recipients/sent-recipients.ts';
import type { Who, WhoIs } from '../../../composer/recipients/who-is.ts';
import { formatTime } from '../../../kit/formats/time.ts';
import { t } from '../../../kit/translator.ts';
import { NORIVA, type Room } from '../../rooms/room.ts';

export interface Addressee {
  sessionId?: string;
  provider?: string;
}

export interface ThreadChips {
  whoIs: WhoIs;
  room?: Room;
  onOpen?: (sessionId: string, isChat: boolean) => void;
}

export interface Address extends ThreadChips {
  /** The key of the message's receipt. */
  readId?: string;
  messageId?: string;
  /** The names that the threads had when the message was written. */
  named?: ReadonlyMap<string, string>;
}

export interface RecipientState {
  who: Who;
  /** The thread was deleted. */
  gone: boolean;
  open?: () => void;
}

export function recipientState(
  recipient: Addressee,
  { whoIs, room, onOpen, named }: Address,
): RecipientState {
  const { sessionId } = recipient;
  const who = nameOfRecipient(recipient, whoIs, named);
  if (!sessionId) return { who, gone: false };
  const isChat = who.provider === NORIVA;
  const gone = room?.ready === true && !room.rows.has(sessionId) && !isChat;
  return { who, gone, open: onOpen && who.provider && !gone ? () => onOpen(sessionId, isChat) : undefined };
}

/** What became of the message in a thread that is still there. */
export function progressText(
  { sessionId = '' }: Addressee,
  { room, messageId = '', readId = '' }: Address,
): string {
  const answer = room?.answered.get(messageId)?.get(sessionId);
  if (answer?.at) return t('room.replied-at', { time: formatTime(answer.at) });
  if (answer) return t('room.replied-count', { count: 1 });
  const read = room?.readBy.get(readId)?.readers.find(({ key }) => key === sessionId);
  return read ? t('room.read-at', { time: formatTime(read.at) }) : t('room.not-yet');
}
