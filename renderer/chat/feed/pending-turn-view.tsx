/** The turn that runs: the user's message, and the reply as it streams. A streamed word draws this and nothing else. */
import { memo, use, useEffectEvent, useLayoutEffect, useMemo, useRef } from 'react';
import type { AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { UserTurn } from '../../conversation/messages/user-turn.tsx';
import { answerRequest } from '../../conversation/requests/answer-request.ts';
import { AtEnd } from '../../conversation/scroller/at-end.ts';
import { scrollerOf } from '../../conversation/scroller/scroller-marks.ts';
import { ReadMark } from '../../conversation/steps/read-mark.tsx';
import { AgentTurnView } from '../../conversation/turn/agent-turn-view.tsx';
import { WaitingLine } from '../../conversation/withdrawal/waiting-line.tsx';
import { useApi } from '../../kit/api.tsx';
import { CardBoundary } from '../../kit/cards/card-boundary.tsx';
import { useSame } from '../../kit/data/use-same.ts';
import { useAgentsStatus, useTasklessRequest } from '../../kit/status/agents.ts';
import { t } from '../../kit/translator.ts';
import type { ShownSteer } from '../queue/steers.ts';
import { isUnderWay, type PendingChatTurn, taskOf } from '../state/chat-turns.ts';
import type { NorivaChat } from '../state/noriva-chat.ts';
import { useStreamedTurn } from '../state/use-noriva-chat.ts';
import styles from './feed.module.css';
import { RunningCards } from './rows/reply-cards.tsx';
import { endsSavedReply, runningAsDrawn } from './rules/merge-running.ts';
import { isFinal, pendingWork } from './rules/turn-records.ts';
import { useUndo } from './use-undo.ts';

/**
 * Only chat and turn feed the live read. The other props come from the feed and decide what is
 * left out (saved), what joins the reply (steers) and which controls do something.
 */
interface PendingTurnViewProps {
  chat: NorivaChat;
  /** In outline: what streams into it is read here. */
  turn: PendingChatTurn;
  title?: string;
  /** The rows of its task that the chat holds already. */
  saved?: readonly TranscriptTurn[];
  steers?: readonly ShownSteer[];
  waitsForConnection?: boolean;
  onRetry?: () => void;
  onStop: () => void;
}

/**
 * One shared empty array, so a missing saved or steers keeps its identity from draw to draw. A
 * fresh [] as the default would make the useMemo in RunningReply run again at each draw.
 */
const NONE: readonly never[] = [];

/**
 * Shows the message, the reply, or both. The message is left out once saved holds a row of the
 * task. The reply is mounted only when the turn is neither being sent nor waiting for the
 * connection, so until then nothing here listens to the stream. A turn that waits shows its
 * message with the waiting line alone.
 */
export function PendingTurnView(props: PendingTurnViewProps) {
  const { turn, saved = NONE, waitsForConnection = false } = props;
  const asked = useRequestIn(turn.sessionId);
  // A request from the agent or a stop ends the sending state even while status still says
  // 'sending'. Otherwise RunningReply would stay unmounted and the question would have no place to
  // be answered.
  const isSending = turn.status === 'sending' && isUnderWay(turn) && !turn.stopping && !asked.request;
  const element = useShownWhenSent(turn);

  return (
    <div ref={element} className={styles.running}>
      {turn.message !== undefined && saved.length === 0 && (
        <SentMessage turn={turn} isSending={isSending} waitsForConnection={waitsForConnection} />
      )}
      {!isSending && !waitsForConnection && <RunningReply {...props} {...asked} />}
    </div>
  );
}

interface Asked {
  request?: AgentRequest;
  /** The computer that it is about, where the account has several. */
  where?: string;
}

/**
 * A request listed under this conversation wins over the taskless one. The empty default lets both
 * lookups run for a turn that has no session id yet.
 */
function useRequestIn(chatId = ''): Asked {
  const { ownRequests, devices } = useAgentsStatus();
  const taskless = useTasklessRequest(chatId);
  const own = ownRequests?.find(({ request }) => request.conversationId === chatId);
  // The computer is named only with two or more devices, and only for a listed request: a taskless
  // one gives no where, even with three devices.
  return { request: own?.request ?? taskless, where: devices.length > 1 ? own?.computer : undefined };
}

/** Who sends a message wants to see it. A turn that merely appears, as from another device, moves nobody's view. */
function useShownWhenSent({ status }: PendingChatTurn) {
  const element = useRef<HTMLDivElement>(null);
  const end = use(AtEnd);
  // An effect event reads the status and the end mark as they are when the effect runs, without
  // making them dependencies.
  const show = useEffectEvent(() => {
    const scroller = element.current && scrollerOf(element.current);
    // Nothing scrolls for a turn that mounts as 'running', when the end already counts as shown,
    // or when no scroller surrounds the element.
    if (status !== 'sending' || end.shown || !scroller) return;
    scroller.scrollTo({ top: scroller.scrollHeight });
    end.now();
  });
  // Runs once, on mount, and before the browser paints, so the message isn't seen first at the old
  // scroll position. A later change of status can't pull the view down again.
  useLayoutEffect(() => show(), []);
  return element;
}

interface SentMessageProps {
  turn: PendingChatTurn;
  isSending: boolean;
  waitsForConnection: boolean;
}

/**
 * Memo keeps the message from being drawn again when the parent redraws for news about agents or
 * devices: its three props stay the same then.
 */
const SentMessage = memo(function SentMessage({ turn, isSending, waitsForConnection }: SentMessageProps) {
  // A failed turn falls back to the untaken mark, as does one that is still being sent.
  const isRead = turn.status === 'running' || turn.status === 'completed';
  return (
    <UserTurn
      text={turn.message ?? ''}
      replyTo={turn.replyTo}
      taskId={taskOf(turn)}
      timestamp={turn.startedAt}
      ring={turn.ring}
      onItsWay={isSending ? 'sending' : undefined}
      status={!waitsForConnection && <ReadMark taken={isRead} provider="noriva" />}
      after={waitsForConnection && <WaitingLine text={t('chat.queue.sends-when-connected')} />}
    />
  );
});

/**
 * The stream is read here and not in the parent, so a new word draws this component again and
 * leaves SentMessage alone. It also gets the request that the parent looked up, and hands it on
 * with the turn.
 */
function RunningReply(props: PendingTurnViewProps & Asked) {
  const { chat, title, saved = NONE, steers = NONE, request, where, onRetry, onStop } = props;
  const api = useApi();
  // live is the turn as it streams; turn, below, is the same after the saved rows and steers are
  // taken into account. Whether the result is final is asked of live, and what is drawn comes from
  // turn.
  const live = useStreamedTurn(chat, props.turn);
  const turn = useMemo(() => runningAsDrawn(live, saved, steers), [live, saved, steers]);
  const { taskId, sessionId, answerRanges, authorizations, approvals, artifacts } = turn;
  // The map builds new objects at each draw, and useSame is there to keep the earlier array while
  // the contents are equal. A range stays complete only if its result belongs to this task: one
  // marked complete with resultId 'a' under task 'b' is passed on as incomplete.
  const ranges = useSame(
    answerRanges?.map((range) => ({ ...range, complete: range.complete && range.resultId === taskId })),
  );
  const onUndo = useUndo(sessionId);

  return (
    <CardBoundary of={turn}>
      <AgentTurnView
        turn={pendingWork(turn, request, where, onRetry !== undefined)}
        title={title}
        headless={endsSavedReply(turn, saved)}
        coreResultRanges={ranges}
        coreResultReady={isFinal(live) && !request}
        after={<RunningCards {...{ sessionId, authorizations, approvals, artifacts }} />}
        onControl={(control) => {
          // Retry does nothing where the feed gave no onRetry; pendingWork is told the same,
          // through its last argument. Stop is passed on only once the turn has a task id.
          if (control === 'retry') onRetry?.();
          if (control === 'stop' && taskId) onStop();
        }}
        onAnswer={(asked, answer) => answerRequest(api, asked.conversationId, asked, answer, true)}
        onUndo={onUndo}
      />
    </CardBoundary>
  );
}
