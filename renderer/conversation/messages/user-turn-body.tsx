/*
 * Lays out a message of the user from top to bottom: head, quote, forward, review card, bubble,
 * status and whatever comes after. The text is split once into pieces, which decide whether there
 * are words to show, feed `SentWords`, and tell whether a thread is named. The local `body` then
 * chooses what the bubble holds, if there is one at all.
 */
import { type ReactNode, useMemo } from 'react';
import type { ReviewTarget } from '../../../main/conversation/events/review-target.ts';
import type { Labels } from '../../../main/conversation/message/composition.ts';
import { formatTime } from '../../kit/formats/time.ts';
import { RingThumb } from '../../kit/ring/ring-thumb.tsx';
import { t } from '../../kit/translator.ts';
import { CopyReplyButton } from '../reply-tools/copy-reply-button.tsx';
import { ReviewCard } from '../review/review-card.tsx';
import { Dots } from './dots.tsx';
import { SentWords } from './sent/sent-words.tsx';
import { isThread, wordPieces } from './sent/word-pieces.ts';
import styles from './user-turn.module.css';

export interface UserTurnBodyProps {
  /** With tokens for the threads and items that it names. */
  text: string;
  titles?: Labels;
  timestamp?: string;
  /** Spoken into the ring. */
  ring?: boolean;
  files?: ReactNode;
  review?: ReviewTarget;
  /** The folder under review. */
  folder?: string;
  quote?: ReactNode;
  /** Who has read it. */
  status?: ReactNode;
  forward?: ReactNode;
  /** The chip of the threads that it went to. */
  to?: ReactNode;
  messageId?: string;
  taskId?: string;
  after?: ReactNode;
  /** It is queued, or failed. */
  waits?: boolean;
  onItsWay?: 'sending' | 'transcribing';
}

/** A message of the user. It carries the marks by which the scroller knows one that was just sent. */
export function UserTurnBody(props: UserTurnBodyProps) {
  const { text, titles, ring, files, review, to, status, onItsWay } = props;
  // The pieces keep their identity between renders as long as the text is the same.
  const pieces = useMemo(() => wordPieces(text), [text]);
  // A review is told by its card, so its text never counts as words here. Text of blanks alone
  // gives no pieces and says nothing either.
  const saysSomething = !review && pieces.length > 0;

  function body() {
    // The order of these cases matters. A custom review shows its instructions and nothing else in
    // the bubble, even if there are files or recipients.
    if (review?.type === 'custom') return <div className={styles.bubble}>{review.instructions}</div>;
    // Recipients or files are enough for a bubble without words. The blanks between the parts are
    // written out because JSX drops line breaks, and the copy button comes only with words.
    if (saysSomething || to || files)
      return (
        <div className={styles.bubble}>
          {to}
          {to && saysSomething && ' '}
          {saysSomething && <SentWords pieces={pieces} titles={titles} />}
          {saysSomething && files && ' '}
          {files}
          {saysSomething && (
            <span className={styles.copy}>
              <CopyReplyButton text={text.trim()} titles={titles} />
            </span>
          )}
        </div>
      );
    // Dots hold the place of words that aren't there yet, and only for a message spoken into the
    // ring that is on its way. Any other message without content gets no bubble.
    if (!onItsWay || !ring || review) return null;
    return (
      <div className={styles.bubble}>
        <Dots />
      </div>
    );
  }

  // The `data-` marks are left out rather than set to false, so a selector can go by their
  // presence. `data-elsewhere` is set by a recipient chip or by a thread named in the text.
  return (
    <div
      className={styles.turn}
      data-user-turn
      data-waits={props.waits || undefined}
      data-elsewhere={Boolean(to) || pieces.some(isThread) || undefined}
      data-message-id={props.messageId}
      data-task-id={props.taskId}
    >
      <Head timestamp={props.timestamp} ring={ring} onItsWay={onItsWay} />
      {props.quote}
      {props.forward}
      {review && <ReviewCard target={review} folder={props.folder} />}
      {body()}
      {status && <div className={styles.status}>{status}</div>}
      {props.after}
    </div>
  );
}

function Head({ timestamp, ring, onItsWay }: Pick<UserTurnBodyProps, 'timestamp' | 'ring' | 'onItsWay'>) {
  // Without a time, a ring or a state there would be an empty head.
  if (!timestamp && !ring && !onItsWay) return null;
  // While the message is on its way, its state takes the place of the time; the ring's mark stays
  // beside either.
  return (
    <div className={styles.head}>
      {onItsWay ? (
        <span role="status">{t(onItsWay === 'sending' ? 'chat.message-sending' : 'chat.transcribing')}</span>
      ) : (
        timestamp && <time dateTime={timestamp}>{formatTime(timestamp)}</time>
      )}
      {ring && (
        <span role="img" aria-label={t('chat.spoken-ring')} title={t('chat.spoken-ring')}>
          <RingThumb size={16} />
        </span>
      )}
    </div>
  );
}
