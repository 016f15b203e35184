import type { ReactNode } from 'react';
import type { ChainState } from '../../../../main/conversation/message/message-chain.ts';
import type { UserMessage } from '../../../../main/conversation/message-list/conversation-message.ts';
import { ChainLine } from '../../../conversation/chains/chain-line.tsx';
import { NotDelivered } from '../../../conversation/messages/threads/not-delivered.tsx';
import { WaitingLine } from '../../../conversation/withdrawal/waiting-line.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { t } from '../../../kit/translator.ts';
import type { Feed } from '../feed-context.ts';
import { mayWithdraw } from '../feed-rows.ts';

export interface Delivery {
  message: UserMessage;
  waits: boolean;
  /** A turn runs that could make way for it. */
  maySendNow: boolean;
  /** The chain that it started, and that is held. */
  chain?: ChainState;
}

export function waitingLine({ message, waits, maySendNow }: Delivery, feed: Feed): ReactNode {
  const { sessionId, name, actions } = feed;
  if (message.goesAgain) return <WaitingLine text={t('chat.queue.sends-when-connected')} />;
  if (!waits) return undefined;
  return (
    <WaitingLine
      text={t('agent.turn.reads-when-done', { agent: name })}
      onSendNow={maySendNow ? () => actions.sendNow(message) : undefined}
      onWithdraw={mayWithdraw(message, sessionId) ? () => actions.withdraw(message) : undefined}
    />
  );
}

export function undeliveredLine({ message, chain }: Delivery, { sessionId, actions }: Feed): ReactNode {
  const { failed, messageId } = message;
  // A chain that paused at its limit stands above the composer.
  if (chain?.limit) return undefined;
  if (chain) return <ChainLine chain={chain} sessionId={sessionId} onError={actions.say} undelivered />;
  if (!failed) return undefined;
  return (
    <NotDelivered>
      {failed.retry.length > 0 && messageId && (
        <Button kind="link" onClick={() => actions.retryIn(failed.retry, messageId)}>
          {t('room.retry-now')}
        </Button>
      )}
    </NotDelivered>
  );
}
