import { type ReactNode, useSyncExternalStore } from 'react';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import type { TovraConversation, TovraMessage } from '../../../main/conversation/threads/tovra.ts';
import type { ReadState } from '../../../main/library/records/library-session.ts';
import { ChatComposer } from '../../composer/chat-composer/chat-composer.tsx';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { ChatScroller } from '../../conversation/scroller/chat-scroller.tsx';
import { MarkRead } from '../../conversation/scroller/mark-read.tsx';
import { useStore } from '../../kit/data/store.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { retryOf, shownSends } from './tovra-rules.ts';
import type { TovraSends } from './tovra-sends.ts';
import { TovraSending, TovraTurn } from './tovra-turns.tsx';
import { useTovraSend } from './use-tovra-send.ts';

interface TovraBodyProps {
  conversation: TovraConversation & ReadState;
  /** A turn has ended: the conversation holds more than it did. */
  onChanged: () => void;
  /** Stands above the composer. */
  tray?: ReactNode;
}

/** The conversation with Tovra, and its composer. */
export function TovraBody({ conversation, onChanged, tray }: TovraBodyProps) {
  const { sessionId, messages } = conversation;
  const sends = useTovraSend(sessionId, onChanged);
  const paused = useExperiments().tovra === 'paused';
  const showsSends = useSyncExternalStore(
    sends.sent.subscribe,
    () => shownSends(sends.sent.get(), messages).length > 0,
  );
  const again = showsSends ? undefined : retryOf(messages);
  const retry = again === undefined ? undefined : () => void sends.send(again);
  const agent = providerName('tovra');

  const composer = (
    <>
      {tray}
      <ChatComposer
        draftKey={agentDraftKey(sessionId)}
        busy={paused}
        placeholder={paused ? t('agent.tovra-paused') : t('agent.message-to', { agent })}
        label={t('agent.message-label', { agent })}
        autoFocus={messages.length === 0}
        onSend={(text) => void sends.send(text)}
      />
    </>
  );
  return (
    <ChatScroller resetKey={sessionId} composer={composer}>
      <MarkRead sessionId={sessionId} read={conversation} />
      {messages.map((message) => (
        <TovraTurn
          key={message.id}
          message={message}
          onRetry={message === messages.at(-1) ? retry : undefined}
        />
      ))}
      <Sends sends={sends} messages={messages} />
    </ChatScroller>
  );
}

/** All that a streamed word draws again. */
function Sends({ sends, messages }: { sends: TovraSends; messages: readonly TovraMessage[] }) {
  return shownSends(useStore(sends.sent), messages).map(({ entry, retryable, ...shown }) => (
    <TovraSending
      key={entry.key}
      {...shown}
      askedAt={entry.startedAt}
      onCancel={entry.taskId ? () => void sends.cancel(entry.key) : undefined}
      onRetry={retryable ? () => void sends.send(entry.text, entry.key) : undefined}
    />
  ));
}
