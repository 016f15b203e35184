import { memo } from 'react';
import { isLive } from '../../../../main/conversation/events/agent-turn.ts';
import {
  type AgentMessage,
  LOCAL_TURN,
  SENDING,
} from '../../../../main/conversation/message-list/conversation-message.ts';
import { SentBack } from '../../../conversation/messages/threads/sent-back.tsx';
import { useStreamedTurn } from '../../../conversation/streaming/use-streaming.ts';
import { AgentTurnView } from '../../../conversation/turn/agent-turn-view.tsx';
import type { TurnInputs } from '../../../conversation/turn/turn-inputs.ts';
import { useApi } from '../../../kit/api.tsx';
import { nameParts } from '../../../kit/threads/agent-names.ts';
import { outputsLink, useFeed, useMembers } from '../feed-context.ts';
import { Receipt } from './receipt.tsx';

interface TurnLineProps
  extends Pick<TurnInputs, 'guest' | 'requestElsewhere' | 'device' | 'modify' | 'backgroundLine'> {
  message: AgentMessage;
}

export const TurnLine = memo(function TurnLine({ message, ...standing }: TurnLineProps) {
  const { agents } = useApi();
  const feed = useFeed();
  const { sessionId, provider, elsewhere, proposalsOn, actions, openChanges } = feed;
  const turn = useStreamedTurn(message.turn);
  const { id, rating, sentBack } = message;
  const { taskId, status, text } = turn;
  const { agent, title } = nameParts(provider, feed.title);
  const isStored = !id.startsWith(SENDING) && !id.startsWith(LOCAL_TURN);
  const isQuotable = proposalsOn && isStored && status === 'completed' && /\S/.test(text);
  const isHere = elsewhere === undefined;

  return (
    <AgentTurnView
      {...standing}
      turn={turn}
      name={agent}
      title={feed.isMain ? undefined : title}
      foldSteps
      elsewhere={elsewhere}
      reply={isQuotable ? { messageId: id, author: provider, text, conversationId: sessionId } : undefined}
      rate={isStored ? { sessionId, taskId: id, rating } : undefined}
      status={isLive(status) ? undefined : <Receipt id={id} />}
      after={proposalsOn && sentBack && <SentBackTo rooms={sentBack} />}
      outputs={outputsLink(feed)}
      onControl={(control) => actions.control(turn, control)}
      onAnswer={actions.answer}
      onOpenChanges={openChanges && (() => openChanges({ sessionId, taskId }))}
      onRevealOutside={isHere ? () => agents.outputs.revealOutside(taskId).catch(() => {}) : undefined}
      onOpenFile={isHere ? (path) => agents.openChange(sessionId, path, 'fail') : undefined}
    />
  );
});

function SentBackTo({ rooms }: { rooms: readonly string[] }) {
  const { whoIs, onOpen } = useMembers();
  return (
    <SentBack
      rooms={rooms}
      whoIs={whoIs}
      onOpen={onOpen && ((sessionId, provider) => onOpen(sessionId, provider === 'noriva'))}
    />
  );
}
