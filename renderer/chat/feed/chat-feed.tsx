/** One chat with the product AI, from its oldest row that was read to the newest line under the running reply. */
import { useEffect, useEffectEvent, useMemo } from 'react';
import type { ActiveTurn } from '../../../main/library/records/noriva-turn.ts';
import type { ChatDetail, PendingMessage } from '../../../main/library/records/session-detail.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { t } from '../../kit/translator.ts';
import type { QueuedView } from '../queue/queued-rows.ts';
import type { PendingChatTurn } from '../state/chat-turns.ts';
import { ChatTurns } from './chat-turns.tsx';
import type { FeedInputs } from './feed-inputs.ts';
import { brokenOffTurn, holdsEndOf, remoteTurn } from './rules/beyond-rows.ts';
import { useChatDetail } from './use-chat-detail.ts';

export interface ChatFeedProps extends FeedInputs {
  chatId: string;
  /** Rises whenever a turn was saved. */
  version: number;
  /** The page's own turn in this chat, in outline. */
  pending?: PendingChatTurn;
  queued?: QueuedView;
  onRetry: (chatId: string, kept: PendingMessage) => void;
  onStop: () => void;
  /** The task of an open turn, begun elsewhere, that the page has asked to stop. */
  stoppingOpen?: string;
  onStopOpen: () => void;
  onOpenTurn: (open: { chatId: string; turn: ActiveTurn | undefined }) => void;
  /** The last finished exchange, while no message waits after it. */
  onNewest: (newest: { chatId: string; turn: ChatDetail['lastTurn'] }) => void;
}

export function ChatFeed(props: ChatFeedProps) {
  const { chatId, version, pending, stoppingOpen, onRetry, onStop, onStopOpen, ...inputs } = props;
  const { detail, isFresh, failure, reload } = useChatDetail(chatId, version);
  const open = detail?.openTurn;
  const remote = useMemo(() => open && remoteTurn(chatId, open, stoppingOpen), [chatId, open, stoppingOpen]);
  const brokenOff = useMemo(() => detail && brokenOffTurn(detail), [detail]);
  useReports(props, detail);

  if (!detail && !pending && failure === undefined)
    return <Skeleton kind="text" label={t('chat.loading-chat')} />;

  function stopRemote() {
    if (remote?.taskId && !remote.stopping) onStopOpen();
  }

  return (
    <>
      {failure !== undefined && <ErrorNotice message={failure} onRetry={reload} />}
      <ChatTurns
        key={chatId}
        {...inputs}
        sessionId={chatId}
        detail={detail}
        pending={pending ?? remote ?? brokenOff}
        isOwn={pending !== undefined}
        reread={pending !== undefined && detail !== undefined && holdsEndOf(pending, detail, isFresh)}
        onRetry={(kept) => onRetry(chatId, kept)}
        onStop={pending ? onStop : stopRemote}
      />
    </>
  );
}

function useReports({ chatId, onOpenTurn, onNewest }: ChatFeedProps, detail: ChatDetail | undefined) {
  const tellOpen = useEffectEvent(onOpenTurn);
  const tellNewest = useEffectEvent(onNewest);
  const isRead = detail !== undefined;
  const open = detail?.openTurn;
  const newest = detail?.pending?.some(({ refused }) => !refused) ? undefined : detail?.lastTurn;

  useEffect(() => {
    if (isRead) tellOpen({ chatId, turn: open });
  }, [chatId, isRead, open]);
  useEffect(() => {
    tellNewest({ chatId, turn: newest });
  }, [chatId, newest]);
}
