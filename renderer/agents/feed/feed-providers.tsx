import { type ReactNode, useMemo } from 'react';
import { conversationOutputs, turnOutputs } from '../../../main/conversation/files/conversation-files.ts';
import { turnsOf } from '../../../main/conversation/message-list/conversation-message.ts';
import { useWhoIs } from '../../composer/recipients/who-is.ts';
import { useChangesPane } from '../../conversation/changes/changes-pane-context.ts';
import { ThreadChipContext } from '../../conversation/messages/threads/thread-chip.tsx';
import { ReplyProvider } from '../../conversation/replies/reply-context.ts';
import { useSame } from '../../kit/data/use-same.ts';
import { FileLinksContext, PrStatusContext } from '../../kit/markdown/contexts.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { t } from '../../kit/translator.ts';
import { useHandoffBriefs } from '../../work/threads/use-handoff-briefs.ts';
import type { TurnActions } from '../pane/sending/use-turn-actions.ts';
import type { OpenThread } from '../pane/use-thread.ts';
import { BriefsContext, type Feed, FeedContext, MadeContext, outputsLink } from './feed-context.ts';

interface FeedProvidersProps {
  thread: OpenThread;
  actions: TurnActions;
  isMain: boolean;
  children: ReactNode;
}

/** What all rows of the feed share. Each value keeps its identity for as long as it says the same. */
export function FeedProviders({ thread, actions, isMain, children }: FeedProvidersProps) {
  const { sessionId, conversation, room, replies } = thread;
  const feed = useFeedValue(thread, actions, isMain);
  const { made, fileLinks } = useOutputs(thread, feed);
  const briefs = useHandoffBriefs(sessionId, conversation.chatSessionId);
  const whoIs = useWhoIs();
  const { onOpenChat, onOpenThread } = feed;
  const chips = useMemo(() => {
    const onOpen = (id: string, isChat: boolean) => (isChat ? onOpenChat : onOpenThread)?.(id);
    return { whoIs, room, onOpen: onOpenChat || onOpenThread ? onOpen : undefined };
  }, [whoIs, room, onOpenChat, onOpenThread]);

  return (
    <FeedContext value={feed}>
      <MadeContext value={made}>
        <BriefsContext value={briefs}>
          <PrStatusContext value={conversation.prs}>
            <FileLinksContext value={fileLinks}>
              <ThreadChipContext value={chips}>
                <ReplyProvider value={replies.replying}>{children}</ReplyProvider>
              </ThreadChipContext>
            </FileLinksContext>
          </PrStatusContext>
        </BriefsContext>
      </MadeContext>
    </FeedContext>
  );
}

function useFeedValue(thread: OpenThread, actions: TurnActions, isMain: boolean): Feed {
  const { sessionId, conversation, place, inputs } = thread;
  const { provider, title, workspaceLabel: folder, chatSessionId } = conversation;
  const { onOpenChat, onOpenThread } = inputs;
  const ways = useStableActions({ openChanges: useChangesPane()?.open, onOpenChat, onOpenThread });
  return useSame({
    sessionId,
    provider,
    name: place.name,
    title,
    isMain,
    folder,
    chatSessionId,
    elsewhere: place.local ? undefined : (place.device?.name ?? t('agent.away.place')),
    proposalsOn: thread.replies.on,
    writesToOthers: thread.mention !== undefined,
    actions,
    ...ways,
  });
}

function useOutputs({ sessionId, conversation: { messages } }: OpenThread, { openChanges }: Feed) {
  const all = useSame(
    useMemo(() => turnsOf(messages).flatMap(({ items }) => turnOutputs(items)), [messages]),
  );
  const outputs = useSame(useMemo(() => conversationOutputs(messages), [messages]));
  const made = useMemo(() => new Map(all.map((output) => [output.path, output])), [all]);
  const fileLinks = useMemo(() => {
    const link = outputsLink({ sessionId, openChanges });
    return link && { outputs, open: link.onOpen };
  }, [sessionId, openChanges, outputs]);
  return { made, fileLinks };
}
