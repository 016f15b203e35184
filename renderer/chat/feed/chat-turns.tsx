/**
 * The body of a chat's feed: the saved rows, and under them what only the page, the outbox or the queue knows yet.
 * It is drawn when a turn begins or ends, never for a streamed word.
 */
import { useEffect, useEffectEvent, useMemo } from 'react';
import type { ChatDetail, PendingMessage } from '../../../main/library/records/session-detail.ts';
import type { TranscriptPage } from '../../../main/library/transcript/transcript-turn.ts';
import { useFollowTurns } from '../../conversation/messages/agents/use-follow-turns.ts';
import { ThreadChipContext } from '../../conversation/messages/threads/thread-chip.tsx';
import { useChatHistoryReady } from '../../conversation/scroller/at-end.ts';
import { MarkRead } from '../../conversation/scroller/mark-read.tsx';
import { useSame } from '../../kit/data/use-same.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { LoadMore } from '../../kit/sessions/load-more.tsx';
import { type PagedTranscript, usePagedTranscript } from '../../kit/sessions/use-paged-transcript.ts';
import { t } from '../../kit/translator.ts';
import { QueuedMessage } from '../queue/queued-message.tsx';
import { type QueuedView, queuedTask } from '../queue/queued-rows.ts';
import { isUnderWay, type PendingChatTurn, taskOf } from '../state/chat-turns.ts';
import type { FeedInputs } from './feed-inputs.ts';
import { KeepSelection } from './keep-selection.ts';
import { ChatChain, EndedMessage, KeptMessage, WorkingThreads } from './last-lines.tsx';
import { PendingTurnView } from './pending-turn-view.tsx';
import { SavedRows } from './rows/saved-rows.tsx';
import { beyondRows } from './rules/beyond-rows.ts';
import { withEchoes } from './rules/feed-rows.ts';
import { holdsCard } from './rules/handoff-places.ts';
import { useChatRoom } from './use-chat-room.ts';

interface ChatTurnsProps extends FeedInputs {
  sessionId: string;
  /** Absent while the chat's first read is under way. */
  detail?: ChatDetail;
  queued?: QueuedView;
  /** The turn that streams: the page's own, or one that the chat has open. */
  pending?: PendingChatTurn;
  /** It was sent from this page. */
  isOwn: boolean;
  /** The detail holds that turn's end. */
  reread: boolean;
  onRetry: (kept: PendingMessage) => void;
  onStop: () => void;
}

const NONE: readonly never[] = [];
const NO_PAGE: TranscriptPage = { turns: [], revision: '' };

export function ChatTurns(props: ChatTurnsProps) {
  const { chat, sessionId, detail, queued, pending, reread, proposals, threadTitle, replyDraft, onRetry } =
    props;
  const transcript = usePagedTranscript(sessionId, detail?.transcript ?? NO_PAGE, true);
  useSeeking(transcript, props.seek);
  useSettling(reread ? pending?.taskId : undefined, props.onSettled);

  // An earlier visit may have left old rows, and the new ones come one read after another: none was just sent here.
  useChatHistoryReady(props.isOwn && pending ? { taskId: taskOf(pending) } : undefined);

  const { turns, toggle } = useFollowTurns(transcript.turns, proposals, sessionId);
  const echoes = (proposals && detail?.sent) || NONE;
  const rows = useMemo(() => withEchoes(turns, echoes), [turns, echoes]);
  const saved = useMemo(() => new Set(transcript.turns.map(({ taskId }) => taskId)), [transcript.turns]);

  const turn = reread ? undefined : pending;
  const task = turn && taskOf(turn);
  const ofTask = useSame(
    useMemo(() => (task ? turns.filter(({ taskId }) => taskId === task) : NONE), [turns, task]),
  );
  const running = useMemo(
    () => (turn && ofTask.length > 0 ? { chat, turn, ofTask } : undefined),
    [chat, turn, ofTask],
  );
  const { kept, ended, unsent, waiting } = beyondRows({ detail, saved, pending, settled: reread, queued });

  const chips = useChatRoom(props, rows, turn !== undefined && isUnderWay(turn));
  const actions = useStableActions({
    onToggleFold: toggle,
    onOpenMemory: props.onOpenMemory,
    onOpenThread: props.onOpenThread,
  });
  const setting = useMemo(
    () => ({ ...actions, chatId: sessionId, title: threadTitle, proposals, replyDraft }),
    [actions, sessionId, threadTitle, proposals, replyDraft],
  );

  return (
    <ThreadChipContext value={chips}>
      <LoadMore transcript={transcript} label={t('ui.show-earlier')} />
      <SavedRows
        {...props}
        rows={rows}
        echoes={echoes}
        room={chips.room}
        running={running}
        setting={setting}
      />
      {detail && <MarkRead sessionId={sessionId} read={detail.session} />}
      {kept.map((message) => (
        <KeptMessage
          key={message.taskId}
          message={message}
          onRetry={() => onRetry(message)}
          onLetGo={queued?.onLetGo}
        />
      ))}
      {ended.map((each) => (
        <EndedMessage key={each.taskId ?? each.startedAt} turn={each} />
      ))}
      {turn && (
        <PendingTurnView
          key={turn.key}
          chat={chat}
          turn={turn}
          title={threadTitle}
          saved={ofTask}
          steers={queued?.steers}
          waitsForConnection={turn.status === 'failed' && (turn.goesAgain || unsent?.goesAgain)}
          onRetry={unsent && (() => onRetry(unsent))}
          onStop={props.onStop}
        />
      )}
      {queued &&
        waiting.map((entry) => <QueuedMessage key={queuedTask(entry)} entry={entry} queued={queued} />)}
      {proposals && <WorkingThreads {...chips} />}
      {detail?.chain && <ChatChain chain={detail.chain} sessionId={sessionId} />}
      {/* Last, so that the rows have their words when it looks for them. */}
      <KeepSelection />
    </ThreadChipContext>
  );
}

/** Reads back page by page until the card is among the rows, the chat begins, or a page fails. */
function useSeeking(
  { turns, hasMore, loading, error, loadMore }: PagedTranscript,
  cardId: string | undefined,
) {
  useEffect(() => {
    if (cardId && hasMore && !loading && !error && !turns.some((row) => holdsCard(row, cardId))) loadMore();
  }, [cardId, turns, hasMore, loading, error, loadMore]);
}

function useSettling(taskId: string | undefined, onSettled: (taskId: string) => void) {
  const settle = useEffectEvent(onSettled);
  useEffect(() => {
    if (taskId) settle(taskId);
  }, [taskId]);
}
