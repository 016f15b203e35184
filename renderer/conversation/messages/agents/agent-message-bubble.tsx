import type { ReactNode } from 'react';
import type { ShownMessage } from '../../../composer/replies/reply-target.ts';
import { Icon } from '../../../kit/icons/icon.tsx';
import { Markdown } from '../../../kit/markdown/markdown.tsx';
import { AgentMark, type MarkedProvider } from '../../../kit/marks/agent-mark.tsx';
import { providerNameOf } from '../../../kit/threads/agent-names.ts';
import { t } from '../../../kit/translator.ts';
import { ReplyTools } from '../../reply-tools/reply-tools.tsx';
import { ClippedAnswer } from '../../turn/words/clipped-answer.tsx';
import { Author } from '../author.tsx';
import styles from '../message.module.css';

interface AgentMessageBubbleProps {
  text: string;
  provider?: MarkedProvider;
  name?: string;
  timestamp?: string;
  /** The message as a reply would quote it. */
  reply?: ShownMessage;
  above?: ReactNode;
  below?: ReactNode;
  after?: ReactNode;
  /** Who has read it. */
  status?: ReactNode;
  /** Opens the place where the message stands whole: here it is clipped. */
  onOpen?: () => void;
  onOpenAuthor?: () => void;
}

/** What an agent wrote into the product AI's chat, or the product AI into an agent's thread. */
export function AgentMessageBubble(props: AgentMessageBubbleProps) {
  const { text, provider, onOpen } = props;
  return (
    <div className={styles.message}>
      <Author
        avatar={provider ? <AgentMark provider={provider} size="sm" /> : <Icon name="robot" />}
        name={props.name ?? (provider ? providerNameOf(provider) : t('proposals.agent-message.agent'))}
        timestamp={props.timestamp}
        onOpen={props.onOpenAuthor}
      />
      {props.above}
      {text &&
        (onOpen ? <ClippedAnswer text={text} onOpen={onOpen} /> : <Markdown kind="chat" source={text} />)}
      {props.below}
      {props.after}
      <ReplyTools text={text} reply={props.reply} copy={!onOpen && text !== ''} read={props.status} />
    </div>
  );
}
