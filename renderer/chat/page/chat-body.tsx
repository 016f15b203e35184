/*
 * Chooses what the scrolling part of a chat shows and wires it to the page. Until the list of
 * chats is ready a skeleton or an error takes its place; after that comes the feed, or the pending
 * first turn while the chat has no id. Both sit inside the meeting's context, which lets clock
 * times in replies open the session that the chat is about.
 */
import { memo } from 'react';
import type { LiveMeeting } from '../../../main/live/live-meeting.ts';
import { useGroupChatOn } from '../../composer/recipients/group-chat.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { liveTitle } from '../../kit/live/live-title.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { t } from '../../kit/translator.ts';
import { ChatFeed } from '../feed/chat-feed.tsx';
import { PendingTurnView } from '../feed/pending-turn-view.tsx';
import { useCardMakers } from '../threads/use-card-makers.tsx';
import { useSoughtCard } from '../threads/use-sought-card.ts';
import { MeetingCites } from './meeting-cites.tsx';
import type { ChatPage } from './use-chat-page.ts';
import { useSession } from './use-shown-chat.ts';

/** The page is drawn for much that isn't the feed's business: a file in the composer, a row in the tray. */
const Feed = memo(ChatFeed);

/** What scrolls: the chat's feed, or the first message of a chat that isn't there yet. */
export function ChatBody({ page }: { page: ChatPage }) {
  const { props, shown, turns } = page;
  const { chat, pending } = turns;
  const { pane } = props;
  // A pane looks at the one item it is about, the page at the references of its record. The first
  // session among them counts, so a pane about a to-do has no session here.
  const aboutId = (pane ? [pane.about?.item] : shown.record?.references)?.find(
    (item) => item?.kind === 'session',
  )?.id;
  const meetingEndedAt = useSession(aboutId)?.liveEndedAt;
  const takesReplies = useGroupChatOn() && !pane;
  const cards = useCardMakers(page);
  const seek = useSoughtCard(page);
  // The feed is memoized, so it gets these handlers through the stable set. Without a running stop
  // they do nothing.
  const actions = useStableActions({
    onStop: () => page.stop?.(),
    onStopOpen: () => page.stop?.(),
    onOpenThread: page.openRow,
    onOpenChat: props.onOpenChat,
    onOpenMemory: props.onOpenMemory,
  });

  // A pane leaves it to its own item to show the meeting. The page asks the window to open the
  // session, titled after the meeting.
  function openMeeting(meeting: LiveMeeting) {
    if (pane) pane.about?.onShow();
    else if (aboutId) props.onShowSession?.({ kind: 'session', id: aboutId, title: liveTitle(meeting) });
  }

  // Comes before the id is looked at, so that a list still loading isn't taken for a chat that
  // doesn't exist yet.
  if (shown.list.status === 'loading') return <Skeleton kind="turns" label={t('chat.loading-chats')} />;
  if (shown.list.status === 'error')
    return <ErrorNotice message={shown.list.message} onRetry={shown.list.reload} />;
  // Without an id and without a pending turn nothing is drawn.
  return (
    <MeetingCites sessionId={aboutId} onOpen={openMeeting}>
      {shown.id === undefined ? (
        pending && <PendingTurnView chat={chat} turn={pending} onStop={actions.onStop} />
      ) : (
        <Feed
          {...actions}
          {...cards}
          {...page.reports.reporters}
          chat={chat}
          chatId={shown.id}
          threadTitle={shown.isTopic && !shown.isMain ? shown.record?.title : undefined}
          version={turns.version}
          pending={pending}
          queued={page.queued}
          stoppingOpen={page.stoppingTask}
          meetingEndedAt={meetingEndedAt}
          plans={page.agents.plans}
          proposals={page.proposalsOn}
          seek={seek}
          replyDraft={takesReplies ? shown.draftKey : undefined}
          onRetry={chat.retry}
          onSettled={chat.settle}
        />
      )}
    </MeetingCites>
  );
}
