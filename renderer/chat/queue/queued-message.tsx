import type { ChatQueueRow } from '../../../main/chat/chat-queue.ts';
import { composedText } from '../../conversation/messages/sent/sent-text.ts';
import { UserTurn, type UserTurnProps } from '../../conversation/messages/user-turn.tsx';
import { ReadMark } from '../../conversation/steps/read-mark.tsx';
import { WaitingLine } from '../../conversation/withdrawal/waiting-line.tsx';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import { type FailedEntry, type QueuedEntry, type QueuedView, queuedTask } from './queued-rows.ts';

/** A message that waits behind the running turn. */
export function QueuedMessage({ entry, queued }: { entry: QueuedEntry; queued: QueuedView }) {
  if (entry.kind === 'failed') return <UnsentMessage {...entry} />;
  const taskId = queuedTask(entry);
  const row = entry.kind === 'waiting' ? entry.row : undefined;
  const { sendNow, onWithdraw, steers } = queued;
  const isOffered = steers.some((steer) => steer.taskId === taskId && !steer.taken);

  return (
    <UserTurn
      replyTo={entry.replyTo}
      {...(entry.kind === 'waiting'
        ? wordsOf(entry.row)
        : { text: entry.text, timestamp: entry.at, onItsWay: entry.onItsWay })}
      waits
      status={<ReadMark taken={false} provider="noriva" when={isOffered ? 'step' : 'finishes'} />}
      after={
        !isOffered &&
        !row?.preparing && (
          <WaitingLine
            text={t('agent.turn.reads-when-done', { agent: providerNameOf('noriva') })}
            onSendNow={sendNow?.taskId === taskId ? sendNow.send : undefined}
            onWithdraw={row && !row.resume ? () => onWithdraw(row) : undefined}
          />
        )
      }
    />
  );
}

function wordsOf({ resume, composed, text = '', at, ring, preparing }: ChatQueueRow): UserTurnProps {
  const words = resume
    ? { text: t('chat.queue.continue-authorization') }
    : composed
      ? composedText(composed)
      : { text };
  return { ...words, timestamp: at, ring, onItsWay: preparing === 'receiving' ? 'sending' : preparing };
}

export function UnsentMessage({
  taskId,
  text,
  at,
  goesAgain,
  onRetry,
  onDismiss,
}: Omit<FailedEntry, 'kind'>) {
  const line = goesAgain ? (
    <WaitingLine text={t('chat.queue.sends-when-connected')} />
  ) : (
    <WaitingLine text={t('chat.queue.didnt-send')} onRetry={onRetry} onRemove={onDismiss} />
  );
  return <UserTurn waits text={text} timestamp={at} taskId={taskId} after={line} />;
}
