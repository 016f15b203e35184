/*
 * Shows the author and excerpt of the message that the draft answers, with a button that cancels
 * the reply. The bar's element also lets the feed scroll when the grown composer covers that
 * message.
 */
import { useRef } from 'react';
import { authorName, shownExcerpt } from '../../composer/replies/reply-target.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { t } from '../../kit/translator.ts';
import styles from './reply-bar.module.css';
import type { Replying } from './reply-context.ts';
import { useKeptAbove } from './use-kept-above.ts';

/** What the draft replies to, over its words. */
export function ReplyBar({ reply: { target, cancel } }: { reply: Pick<Replying, 'target' | 'cancel'> }) {
  const bar = useRef<HTMLDivElement>(null);
  // Called before the return, as a hook must be; without a target the id is undefined and it does
  // nothing.
  useKeptAbove(bar, target?.messageId);
  if (!target) return null;
  const excerpt = shownExcerpt(target.author, target.excerpt);
  return (
    <div ref={bar} className={styles.bar}>
      <span className={styles.glyph} aria-hidden="true">
        ❝
      </span>
      <span className={styles.words} title={excerpt}>
        <b>{authorName(target.author)}</b>: {excerpt}
      </span>
      <IconButton small icon="close" label={t('proposals.reply.cancel')} onClick={cancel} />
    </div>
  );
}
