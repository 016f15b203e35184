import { type ReactNode, useMemo } from 'react';
import { FeedParts } from '../../conversation/scroller/feed-parts.tsx';
import { MarkRead } from '../../conversation/scroller/mark-read.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import type { OpenThread } from '../pane/use-thread.ts';
import { FeedEnd } from './feed-end.tsx';
import { chainStart, type FeedRow, feedRows } from './feed-rows.ts';
import { HistoryState } from './history-state.tsx';
import { EventLine } from './rows/event-line.tsx';
import { MessageLine } from './rows/message-line.tsx';
import { TurnLine } from './rows/turn-line.tsx';

interface AgentFeedProps {
  thread: OpenThread;
  /** About the tasks in the background: on a running turn's status line, or by itself. */
  backgroundLine: (inline: boolean) => ReactNode;
}

/** A thread's messages and turns. A row is handed only what concerns it, and is drawn again only for that. */
export function AgentFeed({ thread, backgroundLine }: AgentFeedProps) {
  const { sessionId, conversation, place, turns, modify } = thread;
  const { messages, chain } = conversation;
  const { threadFailure } = thread.inputs;
  const { name, turnDevice } = place;
  const proposalsOn = thread.replies.on;
  const rows = useMemo(
    () => feedRows(messages, { sessionId, name, proposalsOn }),
    [messages, sessionId, name, proposalsOn],
  );
  const chainAt = proposalsOn ? chainStart(messages, chain?.cause, sessionId) : undefined;
  const live = turns.working === turns.newest && turnDevice?.asleep ? undefined : turns.working;

  function draw(row: FeedRow) {
    if (row.kind === 'event') {
      const { key, event, at, unreached } = row;
      return <EventLine key={key} event={event} at={at} unreached={unreached} />;
    }
    if (row.kind === 'turn') {
      const { turn } = row.message;
      const isNewest = turn === turns.newest;
      return (
        <TurnLine
          key={row.key}
          message={row.message}
          guest={turns.guestTasks.has(turn.taskId)}
          requestElsewhere={turns.asking !== undefined && turn.request === turns.asking}
          device={isNewest ? turnDevice : undefined}
          modify={isNewest ? modify : undefined}
          backgroundLine={turn === live ? backgroundLine(true) : undefined}
        />
      );
    }
    const { key, ...message } = row;
    return (
      <MessageLine
        key={key}
        {...message}
        maySendNow={row.waits && turns.working !== undefined}
        agentRuns={row.kind === 'noriva' && turns.running !== undefined}
        chain={row.message === chainAt ? chain : undefined}
      />
    );
  }

  return (
    <>
      {!place.waits && <MarkRead sessionId={sessionId} read={conversation} />}
      <HistoryState thread={thread} />
      {threadFailure && <ErrorNotice message={threadFailure.message} onRetry={threadFailure.retry} />}
      <FeedParts rows={rows} draw={draw} guessed />
      <FeedEnd
        thread={thread}
        chain={chainAt ? undefined : chain}
        backgroundLine={live ? undefined : backgroundLine}
      />
    </>
  );
}
