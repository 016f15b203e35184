/*
 * Draws a card with the lines of another chat that were passed along with a message. The words
 * come from the helpers in `forward-words.ts`, and the room, if there is one, helps to tell who
 * wrote each line. A button opens the other chat when a handler is given and its provider can be
 * told. The card keeps no state.
 */
import type {
  ForwardedMessage,
  ForwardedMessages,
} from '../../../main/conversation/message/handed-context.ts';
import { plainText } from '../../../main/conversation/threads/preview-line.ts';
import type { WhoIs } from '../../composer/recipients/who-is.ts';
import { Card, CardHead } from '../../kit/cards/card.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark, type MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { SelfAvatar } from '../../kit/marks/self-avatar.tsx';
import { t } from '../../kit/translator.ts';
import styles from './forward-card.module.css';
import { forwardCaption, lineAuthor, lookUpLine } from './forward-words.ts';
import { NORIVA, type Room } from './room.ts';

interface ForwardCardProps {
  forwarded: ForwardedMessages;
  /** The name of who got it. */
  recipient: string;
  room?: Room;
  whoIs?: WhoIs;
  onOpen?: (sessionId: string, provider: MarkedProvider) => void;
}

/** The latest lines of another chat, which went along with a message. */
export function ForwardCard({ forwarded, recipient, room, whoIs, onOpen }: ForwardCardProps) {
  const { sessionId, messages } = forwarded;
  const lookUp = lookUpLine(forwarded, recipient);
  // Without lines the card still appears if `lookUp` has something to say; with neither, there is
  // nothing to draw.
  if (messages.length === 0 && !lookUp) return null;

  const caption = forwardCaption(forwarded);
  const title = forwarded.title || t('room.forward-untitled');
  // `whoIs` serves here only to recognise a chat with the product AI. Any other provider it names
  // is not used.
  const isChat = whoIs?.({ sessionId }).provider === NORIVA;
  // The room's own row comes first. A session that is neither in the room nor a chat with the
  // product AI leaves the provider undefined.
  const provider = room?.rows.get(sessionId)?.provider ?? (isChat ? NORIVA : undefined);
  // Opening needs the provider as well as the session id, so the button is left out if either the
  // handler or the provider is missing. Its label names the chat, because the visible word is the
  // same on every card.
  const open = onOpen && provider && (
    <Button
      kind="quiet"
      size="small"
      aria-label={t('room.forward-open-label', { title })}
      onClick={() => onOpen(sessionId, provider)}
    >
      {t('room.forward-open')}
      <Icon name="chevronRight" />
    </Button>
  );

  return (
    <Card tone="settled" role="group" aria-label={`${caption}: ${title}`}>
      <CardHead mark={<Icon name="chat" />} title={title} aside={open}>
        {caption}
      </CardHead>
      {messages.length > 0 && (
        <ol className={styles.lines}>
          {messages.map((line) => (
            <Line key={line.eventId} line={line} room={room} />
          ))}
        </ol>
      )}
      {lookUp && <p className={styles.more}>{lookUp}</p>}
    </Card>
  );
}

/**
 * The user's words are shown as they were written, while those of others go through `plainText`
 * first. Mark and name are independent: a line may lack either, and the space for the mark stays,
 * so the lines keep the same structure.
 */
function Line({ line, room }: { line: ForwardedMessage; room?: Room }) {
  const { mark, name } = lineAuthor(line, room);
  return (
    <li>
      <span className={styles.mark}>
        {mark === 'user' ? <SelfAvatar /> : mark && <AgentMark provider={mark} size="xs" />}
      </span>
      <p>
        {name && <b>{name} </b>}
        {line.by === 'user' ? line.text : plainText(line.text)}
        {line.edited && <span className={styles.more}> {t('room.edited')}</span>}
      </p>
    </li>
  );
}
