import type { ReactNode } from 'react';
import type { ShownMessage } from '../../composer/replies/reply-target.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { t } from '../../kit/translator.ts';
import { ReplyButton } from '../replies/reply-button.tsx';
import { CopyReplyButton } from './copy-reply-button.tsx';
import type { RatingTarget } from './rating-writes.ts';
import { ReplyRatingButtons } from './reply-rating-buttons.tsx';
import styles from './reply-tools.module.css';

interface ReplyToolsProps {
  text: string;
  rate?: RatingTarget;
  /** The message that a reply would quote. */
  reply?: ShownMessage;
  onReply?: () => void;
  replyLabel?: string;
  copy?: boolean;
  /** Who has read it. */
  read?: ReactNode;
}

/** The row under a finished reply. Its buttons show while the pointer is over the element that holds the row. */
export function ReplyTools(props: ReplyToolsProps) {
  const { text, rate, reply, onReply, replyLabel = t('proposals.reply.button'), copy = true, read } = props;
  return (
    <div className={styles.tools} data-read={read ? true : undefined}>
      {read && <div className={styles.read}>{read}</div>}
      <div className={styles.buttons}>
        {copy && <CopyReplyButton text={text} />}
        {rate && <ReplyRatingButtons key={rate.taskId} target={rate} />}
        {reply && <ReplyButton message={reply} />}
        {onReply && <IconButton small icon="reply" label={replyLabel} onClick={() => onReply()} />}
      </div>
    </div>
  );
}
