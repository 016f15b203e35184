/** The small things at the end of a feed, around the running turn. */
import { useState } from 'react';
import type { ChainState } from '../../../main/conversation/message/message-chain.ts';
import type { ActiveTurn } from '../../../main/library/records/noriva-turn.ts';
import type { PendingMessage } from '../../../main/library/records/session-detail.ts';
import { ChainLine } from '../../conversation/chains/chain-line.tsx';
import { Typing } from '../../conversation/messages/threads/typing.tsx';
import { UserTurn } from '../../conversation/messages/user-turn.tsx';
import { NORIVA } from '../../conversation/rooms/room.ts';
import { ReadMark } from '../../conversation/steps/read-mark.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { UnsentMessage } from '../queue/queued-message.tsx';
import styles from './feed.module.css';
import type { ChatRoom } from './use-chat-room.ts';

interface KeptMessageProps {
  message: PendingMessage;
  onRetry: () => void;
  onLetGo?: (taskId: string) => void;
}

/** A message that the outbox still holds. */
export function KeptMessage({ message, onRetry, onLetGo }: KeptMessageProps) {
  const { taskId, text, createdAt, failed, goesAgain, refused } = message;
  // Dismissing takes both a refused message and a page that can let it go. The result reaches only
  // the unsent form below.
  const onDismiss = refused && onLetGo && (() => onLetGo(taskId));
  // Either flag is enough, so a message that will go again by itself also shows as unsent and not
  // as on its way.
  if (failed || goesAgain)
    return <UnsentMessage {...{ taskId, text, at: createdAt, goesAgain, onRetry, onDismiss }} />;
  return (
    <UserTurn
      text={text}
      timestamp={createdAt}
      taskId={taskId}
      onItsWay="sending"
      status={<ReadMark taken={false} provider={NORIVA} when="finishes" />}
    />
  );
}

/**
 * Unlike a kept message, this one is marked as taken. A turn without text is drawn with empty
 * words.
 */
export function EndedMessage({ turn: { message = '', taskId, startedAt, ring } }: { turn: ActiveTurn }) {
  const status = <ReadMark taken provider={NORIVA} />;
  return <UserTurn text={message} taskId={taskId} timestamp={startedAt} ring={ring} status={status} />;
}

/**
 * Gets the room that ChatTurns also shares through its context, and draws one typing line for each
 * working session.
 */
export function WorkingThreads({ room, whoIs, onOpen }: ChatRoom) {
  return room.working.map((sessionId) => {
    const who = whoIs({ sessionId });
    // The second argument tells the opener whether the provider is NORIVA, which the session id
    // alone doesn't say.
    const open = () => onOpen(sessionId, who.provider === NORIVA);
    return <Typing key={sessionId} who={who} since={room.running(sessionId)?.since} onOpen={open} />;
  });
}

/** The chain that runs in a chat. One that paused at its limit stands above the composer instead. */
export function ChatChain({ chain, sessionId }: { chain: ChainState; sessionId: string }) {
  // Stands before the early return because hooks must run in the same order at each drawing.
  // ChainLine reports its errors here, and the text stays until it reports another value.
  const [failure, setFailure] = useState<string>();
  // Both conditions are needed: a chain that is paused without a limit is still drawn here.
  if (chain.state === 'paused' && chain.limit) return null;
  return (
    <div className={styles.block}>
      <ChainLine chain={chain} sessionId={sessionId} onError={setFailure} />
      {failure && <InlineError>{failure}</InlineError>}
    </div>
  );
}
