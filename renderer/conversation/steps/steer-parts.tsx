/** What a message that went into a running turn carried besides its words. */
import type { SteeredMessage } from '../../../main/conversation/message/steered-message.ts';
import { PlusChips } from '../messages/sent/plus-chips.tsx';
import { SentFiles } from '../outputs/sent-files.tsx';
import { ReplyLine } from '../replies/reply-line.tsx';
import styles from './step-row.module.css';

export function hasSteerParts(message: SteeredMessage | undefined): message is SteeredMessage {
  return Boolean(message?.quote || message?.todo || message?.sources?.length || message?.attachments?.length);
}

export function SteerParts({ message, sessionId }: { message: SteeredMessage; sessionId?: string }) {
  const { quote, todo, sources = [], attachments = [] } = message;
  return (
    <div className={styles.parts}>
      {quote && <ReplyLine reply={quote} />}
      <PlusChips todos={todo ? [todo] : []} sources={sources} />
      {sessionId && <SentFiles sessionId={sessionId} files={attachments} />}
    </div>
  );
}
