import { memo, useMemo } from 'react';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { type TovraMessage, tovraErrorText } from '../../../main/conversation/threads/tovra.ts';
import { Author } from '../../conversation/messages/author.tsx';
import styles from '../../conversation/messages/message.module.css';
import { UserTurn } from '../../conversation/messages/user-turn.tsx';
import { ReplyTools } from '../../conversation/reply-tools/reply-tools.tsx';
import { AgentTurnView } from '../../conversation/turn/agent-turn-view.tsx';
import { FailedTurn } from '../../conversation/turn/failed-turn.tsx';
import type { ShownTurn } from '../../conversation/turn/rules/shown-turn.ts';
import { usePacedText } from '../../conversation/turn/words/use-paced-text.ts';
import { Markdown } from '../../kit/markdown/markdown.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';
import type { ShownSend } from './tovra-rules.ts';

const QUEUED: ShownTurn = { taskId: '', provider: 'tovra', status: 'queued', text: '' };

/** A message that the conversation holds. */
export const TovraTurn = memo(function TovraTurn(props: { message: TovraMessage; onRetry?: () => void }) {
  const { message, onRetry } = props;
  const timestamp = message.createdAt || undefined;
  if (message.kind === 'failed') {
    const text = tovraErrorText(t, message.code, message.message);
    return <FailedTurn provider="tovra" text={text} timestamp={timestamp} onRetry={onRetry} />;
  }
  if (message.kind === 'user') return <UserTurn text={message.text} timestamp={timestamp} />;
  return (
    <div className={styles.message}>
      <TovraAuthor timestamp={timestamp} />
      <Markdown kind="chat" source={message.text} />
      <ReplyTools text={message.text} />
    </div>
  );
});

interface TovraSendingProps extends Omit<ShownSend, 'entry' | 'retryable'> {
  askedAt: string;
  onCancel?: () => void;
  onRetry?: () => void;
}

/** A message on its way, with its reply so far. */
export function TovraSending(props: TovraSendingProps) {
  const { asked, askedAt, replies, working, waiting, failure, onCancel, onRetry } = props;

  function answer() {
    if (waiting) return <AgentTurnView turn={QUEUED} onControl={onCancel && (() => onCancel())} />;
    if (working) {
      const text = replies.map((reply) => reply.text).join('\n\n');
      return <TovraReplying key={replies[0]?.id} startedAt={working} text={text} />;
    }
    return replies.map(({ id, text }) => (
      <div key={id} className={styles.message}>
        <TovraAuthor />
        <Markdown kind="chat" source={text} />
      </div>
    ));
  }

  return (
    <>
      {asked && <UserTurn text={asked} timestamp={askedAt} />}
      {answer()}
      {failure && <FailedTurn provider="tovra" text={failure} onRetry={onRetry} />}
    </>
  );
}

function TovraReplying({ startedAt, text }: { startedAt: string; text: string }) {
  const paced = usePacedText(text);
  const turn = useMemo<ShownTurn>(
    () => ({ ...QUEUED, status: 'running', startedAt, text: paced }),
    [startedAt, paced],
  );
  return <AgentTurnView turn={turn} />;
}

function TovraAuthor({ timestamp }: { timestamp?: string }) {
  return (
    <Author
      avatar={<AgentMark provider="tovra" size="sm" />}
      name={providerName('tovra')}
      timestamp={timestamp}
    />
  );
}
