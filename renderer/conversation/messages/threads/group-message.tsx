/*
 * Draws a message between threads, with its author's head, its words and the reply tools. A
 * message that stands whole in another thread is clipped in a card that can lead there; one that
 * belongs here is shown by `FoldedWords`, which folds it when it is long. Both get the same
 * `lead`, the chips of the other recipients, to put before the text.
 */
import { Fragment, type ReactNode, useState } from 'react';
import type { WhoIs } from '../../../composer/recipients/who-is.ts';
import { longQuote } from '../../../composer/replies/reply-target.ts';
import { Card } from '../../../kit/cards/card.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { Markdown } from '../../../kit/markdown/markdown.tsx';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { t } from '../../../kit/translator.ts';
import { ReplyTools } from '../../reply-tools/reply-tools.tsx';
import { ClippedAnswer } from '../../turn/words/clipped-answer.tsx';
import { Author } from '../author.tsx';
import message from '../message.module.css';
import type { Addressee } from './recipient-state.ts';
import { ThreadChip } from './thread-chip.tsx';
import styles from './threads.module.css';

interface GroupMessageProps {
  text: string;
  timestamp?: string;
  messageId?: string;
  author: Addressee;
  to?: readonly Addressee[];
  whoIs: WhoIs;
  /** It was written in another thread, where it stands whole. */
  elsewhere?: boolean;
  /** Opens the author's thread. */
  onOpen?: () => void;
  /** Who has read it. */
  status?: ReactNode;
  forward?: ReactNode;
  undelivered?: ReactNode;
  onReply?: () => void;
  /** It follows a message of the same author, and needs no head. */
  inBlock?: boolean;
  /** The session that shows it. */
  self?: string;
}

/** A message that one thread wrote to others. */
export function GroupMessage(props: GroupMessageProps) {
  const { text, to = [], elsewhere, self } = props;
  const who = props.whoIs(props.author);
  // Only a message from elsewhere leads to its author's thread. The same value makes the head and
  // the clipped text open it, and takes the copy button from the reply tools.
  const open = elsewhere ? props.onOpen : undefined;
  // Drops recipients without a session id and the session that shows the message, and the set
  // removes repeats while keeping the first order. With a, b, a as recipients and b as `self`,
  // only a remains. The chips get no name to fall back on, so they show only under a
  // `ThreadChipContext`.
  const others = new Set(to.flatMap(({ sessionId }) => (sessionId && sessionId !== self ? sessionId : [])));
  const lead = others.size > 0 && (
    <div className={styles.lead}>
      {[...others].map((sessionId) => (
        <Fragment key={sessionId}>
          <ThreadChip sessionId={sessionId} />{' '}
        </Fragment>
      ))}
    </div>
  );

  return (
    <div className={message.message} data-message-id={props.messageId}>
      {!props.inBlock && (
        <Author
          avatar={
            who.provider ? (
              <AgentMark provider={who.provider} size="sm" />
            ) : (
              <span className={styles.nobody} />
            )
          }
          name={who.agent ?? who.name}
          title={who.agent && who.title}
          timestamp={props.timestamp}
          onOpen={open}
        />
      )}
      {props.forward}
      {elsewhere ? (
        <Card tone="settled">
          <ClippedAnswer text={text} lead={lead} onOpen={open} />
        </Card>
      ) : (
        <FoldedWords text={text} lead={lead} />
      )}
      {props.undelivered}
      <ReplyTools
        text={text}
        copy={!open}
        onReply={props.onReply}
        replyLabel={t('proposals.reply.to-agent', { name: who.name })}
        read={props.status}
      />
    </div>
  );
}

/**
 * Folding is left to the style sheet: the whole text is rendered either way, and `data-folded` is
 * there only while a long text is folded. Turning false into undefined removes the attribute,
 * which React would otherwise write as "false". A short text gets neither the attribute nor the
 * button.
 */
function FoldedWords({ text, lead }: { text: string; lead: ReactNode }) {
  const [unfolded, setUnfolded] = useState(false);
  const isLong = longQuote(text);
  return (
    <>
      <div className={styles.words} data-folded={(isLong && !unfolded) || undefined}>
        {lead}
        <Markdown kind="chat" source={text} />
      </div>
      {isLong && (
        <div>
          <Button kind="link" size="small" aria-expanded={unfolded} onClick={() => setUnfolded(!unfolded)}>
            {t(unfolded ? 'chat.quote-less' : 'chat.quote-more')}
          </Button>
        </div>
      )}
    </>
  );
}
