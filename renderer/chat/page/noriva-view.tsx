/** The chat with the product AI: the page in the window's middle, or a pane beside something else. */
import { type ComponentProps, type ReactNode, useMemo, useRef } from 'react';
import { useAttach } from '../../composer/attachments/use-attach.ts';
import { useAttachDrop } from '../../composer/attachments/use-attach-drop.tsx';
import { useAttachShortcut } from '../../composer/attachments/use-attach-shortcut.ts';
import { ConversationPage, ConversationPane } from '../../conversation/page/conversation-page.tsx';
import { useRightColumn } from '../../conversation/page/use-right-column.ts';
import { ReplyProvider } from '../../conversation/replies/reply-context.ts';
import { ChatScroller } from '../../conversation/scroller/chat-scroller.tsx';
import { t } from '../../kit/translator.ts';
import { HeardTurns } from '../state/heard-turns.tsx';
import { ChatBody } from './chat-body.tsx';
import { ChatWork } from './chat-work.tsx';
import { PageHead, PaneHead } from './head/chat-head.tsx';
import type { NorivaViewProps } from './noriva-view-props.ts';
import { PageComposer } from './page-composer.tsx';
import { type ChatPage, useChatPage } from './use-chat-page.ts';

/**
 * For a pane, HeardTurns is put around ShownView rather than inside it, so that it is already in
 * place when the hooks of ShownView run.
 */
export function NorivaView(props: NorivaViewProps) {
  const view = <ShownView {...props} />;
  return props.pane ? <HeardTurns>{view}</HeardTurns> : view;
}

/**
 * Builds the page's state once and hands the same object to the head, the body, the work above the
 * composer and the composer itself. They stay in step because none of them builds its own.
 */
function ShownView(props: NorivaViewProps) {
  const { pane } = props;
  const page = useChatPage(props);
  const element = useRef<HTMLDivElement>(null);
  // One controller for the draft that is shown. Dropped files, the shortcut and the composer all
  // go through it, so they end up in the same draft.
  const attach = useAttach(page.shown.draftKey, 'noriva');
  const drop = useAttachDrop(attach, true);
  // The element is passed as a function, because the ref is still null during the first drawing.
  useAttachShortcut(() => element.current, pane !== undefined, true, attach.pick);

  // The ref and the drop handlers go on the outermost element, so a file may be dropped on the
  // head as well as on the conversation.
  const root = { ref: element, ...drop.handlers };
  // The same tree serves both frames. The scroller is keyed by the scope of the chat, and the
  // composer is handed to it apart from the body that scrolls.
  const conversation = (
    <ReplyProvider value={page.followUps.replying}>
      <ChatScroller
        resetKey={page.shown.scope.key}
        composer={
          <>
            <ChatWork page={page} />
            <PageComposer page={page} attach={attach} />
          </>
        }
      >
        <ChatBody page={page} />
      </ChatScroller>
      {drop.overlay}
    </ReplyProvider>
  );

  if (!pane)
    return (
      <MiddlePage page={page} root={root}>
        {conversation}
      </MiddlePage>
    );
  // A pane that isn't about an item is labelled with the plain name.
  const label = pane.about ? t('chat.pane-about', { title: pane.about.item.title }) : 'Noriva';
  return (
    <ConversationPane label={label} root={root}>
      <PaneHead page={page} pane={pane} />
      {conversation}
    </ConversationPane>
  );
}

interface MiddlePageProps {
  page: ChatPage;
  root: ComponentProps<typeof ConversationPage>['root'];
  children: ReactNode;
}

/** Measures its width. Handed the conversation as it is, it doesn't draw that again while the window is resized. */
function MiddlePage({ page, root, children }: MiddlePageProps) {
  const { panel } = page.props;
  // The object is made anew only when the panel changes, not with each drawing. Leaving the column
  // is wired to the panel's own dismissal, and without a panel the hook gets undefined.
  const column = useRightColumn(useMemo(() => panel && { ...panel, onLeave: panel.onDismiss }, [panel]));
  return (
    <ConversationPage label="Noriva AI" root={root} column={column}>
      <PageHead page={page} column={column} />
      {children}
    </ConversationPage>
  );
}
