import { memo, type ReactNode } from 'react';
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import { ChatScroller } from '../../conversation/scroller/chat-scroller.tsx';
import { useEditedMessages } from '../../conversation/streaming/use-streaming.ts';
import { t } from '../../kit/translator.ts';
import { ConversationFrame } from '../column/conversation-frame.tsx';
import { usePaneViews } from '../column/use-pane-views.ts';
import { AgentFeed } from '../feed/agent-feed.tsx';
import { FeedProviders } from '../feed/feed-providers.tsx';
import type { TopValues } from '../top-bar/top-inputs.ts';
import { ComposerArea } from './composer-area.tsx';
import type { AgentConversationViewProps } from './pane-inputs.ts';
import { PaneTray } from './pane-tray.tsx';
import { waysBack } from './rules/ways-back.ts';
import { type TurnActions, useTurnActions } from './sending/use-turn-actions.ts';
import { useAttaching } from './use-attaching.ts';
import { useBackground } from './use-background.tsx';
import { usePaneName } from './use-pane-name.ts';
import { type OpenThread, useThread } from './use-thread.ts';
import { useThreadTop } from './use-thread-top.tsx';

interface ThreadPaneProps {
  inputs: AgentConversationViewProps;
  conversation: AgentConversation;
}

/** A conversation with an agent on a computer: its head, its feed, and the composer over the feed's foot. */
export const ThreadPane = memo(function ThreadPane({ inputs, conversation }: ThreadPaneProps) {
  const thread = useThread(conversation, inputs);
  const actions = useTurnActions(thread);
  const { isMain, title, onSetMain } = usePaneName(inputs, conversation);
  const top = useThreadTop(thread, actions);
  const background = useBackground(thread);

  const overComposer = (
    <>
      <PaneTray inputs={inputs} isMain={isMain} typing={thread.room.working} />
      {background.list}
    </>
  );
  return (
    <ThreadFrame {...{ thread, actions, isMain, overComposer }} top={{ ...top, title, onSetMain }}>
      <AgentFeed thread={thread} backgroundLine={background.line} />
    </ThreadFrame>
  );
});

interface ThreadFrameProps {
  thread: OpenThread;
  actions: TurnActions;
  isMain: boolean;
  top: TopValues;
  overComposer: ReactNode;
  /** The feed. */
  children: ReactNode;
}

/**
 * The pane's frame. It counts the changed files, and so is drawn again at every edit of the running turn; the feed in
 * it is not.
 */
function ThreadFrame({ thread, actions, isMain, top, overComposer, children }: ThreadFrameProps) {
  const { inputs, conversation, place } = thread;
  const views = usePaneViews(inputs, useEditedMessages(conversation.messages));
  const { attach, root, overlay } = useAttaching(inputs, !place.waits && views.shown === 'conversation');

  const composer = (
    <ComposerArea thread={thread} actions={actions} attach={attach} onOpenChanges={views.openChanges}>
      {overComposer}
    </ComposerArea>
  );
  return (
    <ConversationFrame
      {...waysBack(inputs, conversation.chatSessionId)}
      label={t('agent.conversation-with', { agent: place.name })}
      top={top}
      views={views}
      root={root}
      overlay={overlay}
    >
      <FeedProviders thread={thread} actions={actions} isMain={isMain}>
        <ChatScroller follow resetKey={inputs.sessionId} composer={composer}>
          {children}
        </ChatScroller>
      </FeedProviders>
    </ConversationFrame>
  );
}
