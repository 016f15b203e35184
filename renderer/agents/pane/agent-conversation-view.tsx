/**
 * The pane of one thread: with an agent that works in a folder of a computer, or with Tovra. The window
 * gives each thread a pane of its own.
 */
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import { StreamContext, useStreaming } from '../../conversation/streaming/use-streaming.ts';
import { Empty } from '../../kit/feedback/empty.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { onThis } from '../../kit/formats/device-wording.ts';
import { t } from '../../kit/translator.ts';
import { ConversationFrame } from '../column/conversation-frame.tsx';
import { usePaneViews } from '../column/use-pane-views.ts';
import styles from './pane.module.css';
import type { AgentConversationViewProps } from './pane-inputs.ts';
import { waysBack } from './rules/ways-back.ts';
import { ThreadPane } from './thread-pane.tsx';
import { TovraPane } from './tovra-pane.tsx';
import { usePaneRead } from './use-pane-read.ts';

export function AgentConversationView(inputs: AgentConversationViewProps) {
  const read = usePaneRead(inputs);
  const conversation = read.data;

  if (!conversation) return <EmptyPane inputs={inputs} read={read} />;
  if (conversation.provider === 'tovra')
    return <TovraPane inputs={inputs} conversation={conversation} onChanged={read.reload} />;
  return <StreamingPane inputs={inputs} conversation={conversation} />;
}

interface PaneOf {
  inputs: AgentConversationViewProps;
}

function StreamingPane({ inputs, conversation }: PaneOf & { conversation: AgentConversation }) {
  const { settled, stream } = useStreaming(conversation);
  return (
    <StreamContext value={stream}>
      <ThreadPane inputs={inputs} conversation={settled} />
    </StreamContext>
  );
}

function EmptyPane({ inputs, read }: PaneOf & { read: ReturnType<typeof usePaneRead> }) {
  const views = usePaneViews(inputs);
  return (
    <ConversationFrame {...waysBack(inputs)} label={t('agent.conversation')} views={views}>
      <div className={styles.empty}>
        {read.status === 'loading' && <Skeleton kind="turns" label={t('agent.loading')} />}
        {read.status === 'error' && <ErrorNotice message={read.message} onRetry={read.reload} />}
        {read.status === 'ready' && <Empty title={onThis(t('agent.not-here'))} />}
      </div>
    </ConversationFrame>
  );
}
