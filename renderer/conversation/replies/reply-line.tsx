/** The line over a message that says which one it answered. */
import type { MouseEvent } from 'react';
import type { ReplyReference } from '../../../main/conversation/message/message-reference.ts';
import { authorName, shownExcerpt } from '../../composer/replies/reply-target.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { jumpToMessage } from './jump-to-message.ts';
import { useReply } from './reply-context.ts';
import styles from './reply-line.module.css';

/** What a message replies to. Only while replies are on. */
export function ReplyQuote({ replyTo }: { replyTo?: ReplyReference }) {
  // Without a reply context the `&&` yields undefined, which draws nothing.
  return useReply() && <Quote replyTo={replyTo} />;
}

/**
 * Needs no reply context itself. The clicked line goes along with the jump, so that the message is
 * looked for in the same conversation view.
 */
export function Quote({ replyTo }: { replyTo?: ReplyReference }) {
  if (!replyTo) return null;
  return (
    <ReplyLine reply={replyTo} onJump={(event) => jumpToMessage(replyTo.messageId, event.currentTarget)} />
  );
}

interface ReplyLineProps {
  reply: Pick<ReplyReference, 'author' | 'excerpt'>;
  /**
   * Without it the line is a plain paragraph and not a button.
   */
  onJump?: (event: MouseEvent<HTMLButtonElement>) => void;
}

/** Each language puts the name where it wants it. */
const NAME = '\uFFFC';

export function ReplyLine({ reply: { author, excerpt }, onJump }: ReplyLineProps) {
  if (!excerpt) return null;
  // The placeholder is put in as the name and then split on, which leaves the words on either side
  // of it, so the name can be set in bold. A wording of the form "A {name} B" gives "A " and " B";
  // one that starts with the name gives an empty `before`.
  const [before, after] = t('proposals.reply.to', { name: NAME }).split(NAME);
  const line = (
    <>
      <Icon name="reply" />
      <span className={styles.words}>
        {before}
        <b>{authorName(author)}</b>
        {after} {shownExcerpt(author, excerpt)}
      </span>
    </>
  );
  if (!onJump) return <p className={styles.line}>{line}</p>;
  return (
    <button type="button" className={styles.line} title={t('proposals.reply.jump')} onClick={onJump}>
      {line}
    </button>
  );
}
